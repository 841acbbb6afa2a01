// Both responsive layouts keep an entry for each visible container, and arrange several of them in one main control.

import type Control from "../../../core/Control";
import type Form from "../Form";
import { visibleContainers } from "../structure";
import type ContainerPanel from "./ContainerPanel";

/** A container's panel, if it needs one, and the control that arranges its labels and fields. */
export type Entry<Content extends Control> = [panel: ContainerPanel | undefined, content: Content];

/** The entries, by the id of their container. */
export type Entries<Content extends Control> = Record<string, Entry<Content>>;

interface Arranger extends Control {
  getContent(): Control[];
  addContent(control: Control): unknown;
  removeAllContent(): unknown;
}

/** Returns the control that stands for each visible container: its panel, or else its content. */
export function cellsOf(form: Form, entries: Entries<Control>): Control[] {
  return visibleContainers(form).map((container) => {
    const [panel, content] = entries[container.getId()];
    return panel ?? content;
  });
}

/** Returns the control to render: the main control for several containers, or the cell of a single one. */
export function rootOf(form: Form, entries: Entries<Control>, main: Control | undefined): Control | undefined {
  const cells = cellsOf(form, entries);
  return cells.length > 1 ? main : cells.at(0);
}

/** Returns the ids of the entries whose containers are hidden or gone. */
export function obsoleteIds(form: Form, entries: Entries<Control>): string[] {
  const visible = new Set(visibleContainers(form).map((container) => container.getId()));
  return Object.keys(entries).filter((id) => !visible.has(id));
}

/** Makes the controls the arranger's content. Does nothing if they already are, in this order. */
export function fillWith(arranger: Arranger, controls: Control[]): void {
  const content = arranger.getContent();
  if (content.length === controls.length && content.every((control, index) => control === controls[index])) return;
  arranger.removeAllContent();
  for (const control of controls) arranger.addContent(control);
}

/** Destroys a panel, but not its content. */
export function _deletePanel(panel: ContainerPanel | undefined): void {
  panel?.setContent(null).setLayout(null).setContainer(null).destroy();
}
