// Screens as plain data, which can be printed, sent to a page and made shorter.

/** A control or element: its class without the leading "qel.", its settings, and its style class as `class`. */
export interface Part {
  is: string;
  [setting: string]: Setting;
}

export type Setting = string | number | boolean | string[] | Part | Part[];

export interface Screen {
  seed: number;
  device: "phone" | "tablet" | "desktop";
  width: number;
  height: number;
  rtl: boolean;
  /** Where its contents are: "a Dialog". */
  place: string;
  /** Goes straight into the body. */
  root: Part;
  /** Opens over the root, beside the control with the id "opener" if it has one. */
  popup?: Part;
}

/** The parts in a setting. */
export const partsIn = (setting: Setting): Part[] =>
  [setting].flat().filter((entry): entry is Part => typeof entry === "object");

const className = (part: Part) => part.is.split(".").at(-1)!;

function describePart(part: Part, indent: string): string {
  const entries = Object.entries(part).filter(([name]) => name !== "is");
  const values = entries.filter(([, value]) => partsIn(value).length === 0);
  const inner = entries.flatMap(([name, value]) => partsIn(value).map((child) => ({ name, child })));
  const written = values.map(([name, value]) => `${name}=${JSON.stringify(value).replace(/data:[^"]*/, "data:…")}`);
  const lines = inner.map(({ name, child }) => {
    const isPlain = ["content", "items", "cells", "formElements", "fields", "pages"].includes(name);
    return `\n${indent}  ${isPlain ? "" : `${name}: `}${describePart(child, `${indent}  `)}`;
  });
  return [className(part), ...written].join(" ") + lines.join("");
}

export function describe({ device, width, height, rtl, root, popup }: Screen): string {
  const view = `${device}, ${width} × ${height}${rtl ? ", right to left" : ""}`;
  return [view, describePart(root, ""), ...(popup ? [`over it: ${describePart(popup, "")}`] : [])].join("\n");
}

/** All classes of a screen, by their short names. */
export function classesOf({ root, popup }: Screen): Set<string> {
  const names = new Set<string>();
  const note = (part: Part) => {
    names.add(className(part));
    Object.values(part).flatMap(partsIn).forEach(note);
  };
  [root, popup].forEach((part) => part && note(part));
  return names;
}
