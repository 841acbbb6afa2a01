import type ManagedObject from "../../base/ManagedObject";
import type Control from "../Control";
import type { RenderWriter } from "../rendering/RenderManager";

/** A definition as it was read: pieces of markup, and between them the objects that it declares. */
export type ParsedContent = (string | ManagedObject)[];

/** Pieces of markup, and between them slots with the controls to show there. The last entry is a slot. */
export type Layout = (string | Control[])[];

/**
 * Fits a view's present content into its definition. A control keeps the slot in which it was declared; one that was
 * added or moved since joins the next control that has a slot, or else goes to the end.
 */
export function arrange(parsed: ParsedContent, controls: Control[]): Layout {
  const layout: Layout = parsed.map((entry) => (typeof entry === "string" ? entry : []));
  const positions = new Map(parsed.map((entry, position) => [entry, position]));
  let waiting: Control[] = [];
  let reached = -1;

  for (const control of controls) {
    waiting.push(control);
    const position = positions.get(control) ?? -1;
    if (position <= reached) continue;
    layout[position] = waiting;
    waiting = [];
    reached = position;
  }
  return [...layout, waiting];
}

export function writeLayout(rm: RenderWriter, layout: Layout): void {
  for (const entry of layout.flat()) {
    if (typeof entry === "string") rm.write(entry);
    else rm.renderControl(entry);
  }
}
