import { declareClass, published } from "../base/classes";
import { log } from "../kit/log";
import Element from "./Element";

/** Keys that make a harmless attribute name and stay clear of the framework's own "data-qel-ui" attributes. */
const WRITABLE_KEY = /^(?!qel-ui(?:-|$)(?!fastnavgroup$))[\w.:-]+$/i;

/** One value that an application attaches to an element. */
@published
export default class CustomData extends declareClass(Element, "qel.ui.core.CustomData", {
  library: "qel.ui.core",
  properties: {
    key: { type: "string", group: "Data", defaultValue: null },
    value: { type: "any", group: "Data", defaultValue: null, bindable: "bindable" },
    /** Whether the value is written as the attribute "data-" + key of the element's root node. */
    writeToDom: { type: "boolean", group: "Data", defaultValue: false },
  },
}) {
  /** Sets the value, and invalidates the owner only if the value is written to the DOM. */
  override setValue(value: unknown): this {
    return this.setProperty("value", value, !this.getWriteToDom());
  }

  /** Returns the attribute to write for this entry, if any. */
  _checkWriteToDom(owner: Element): { key: string; value: string } | undefined {
    const key = this.getKey();
    const value = this.getValue();
    if (!this.getWriteToDom() || value === null || value === undefined) return undefined;

    if (WRITABLE_KEY.test(key) && isPrimitive(value)) return { key: `data-${key}`, value: String(value) };
    log.error(`Custom data "${key}" of ${owner.toString()} cannot be written to the DOM: unsuitable key or value.`);
    return undefined;
  }
}

function isPrimitive(value: unknown): value is string | number | boolean {
  return typeof value === "string" || typeof value === "number" || typeof value === "boolean";
}
