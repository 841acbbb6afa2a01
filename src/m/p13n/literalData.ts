import type Element from "../../core/Element";

/** Sets custom data, or without a value removes it. A new entry would read braces as a binding, so it starts empty. */
export function setLiteralData(element: Element, key: string, value: unknown): void {
  element.data(key, "").data(key, value ?? null);
}
