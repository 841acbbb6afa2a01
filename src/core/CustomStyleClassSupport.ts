import { log } from "../kit/log";
import Element from "./Element";

/** An application's own CSS classes. They reach a rendered element at once and are written by every rendering. */
export interface StyleClassMethods {
  /**
   * Adds a CSS class, unless its name has quotes. With false as the second argument, an element without a node is
   * invalidated.
   */
  addStyleClass(name: string, suppressRerendering?: boolean): this;
  removeStyleClass(name: string, suppressRerendering?: boolean): this;
  toggleStyleClass(name: string, add?: boolean): this;
  hasStyleClass(name: string): boolean;
}

type Styled = Element & StyleClassMethods;

const methods = {
  addStyleClass(this: Styled, name: string, suppressRerendering?: boolean): Styled {
    if (!name || /["']/.test(name) || has(this, name)) return this;
    (this.aCustomStyleClasses ??= []).push(name);
    return showChange(this, name, true, suppressRerendering);
  },

  removeStyleClass(this: Styled, name: string, suppressRerendering?: boolean): Styled {
    if (!has(this, name)) return this;
    this.aCustomStyleClasses = this.aCustomStyleClasses?.filter((other) => other !== name);
    return showChange(this, name, false, suppressRerendering);
  },

  toggleStyleClass(this: Styled, name: string, add: unknown = !has(this, name)): Styled {
    if (!name || typeof name !== "string") return this;
    if (typeof add === "boolean") return add ? this.addStyleClass(name) : this.removeStyleClass(name);
    log.warning(
      `${this.toString()}- toggleStyleClass(): bAdd should be a boolean or undefined, but is '${String(add)}'`,
    );
    return this;
  },

  hasStyleClass(this: Styled, name: string): boolean {
    return has(this, name);
  },
};

function has(element: Styled, name: string): boolean {
  return element.aCustomStyleClasses?.includes(name) ?? false;
}

function showChange(element: Styled, name: string, present: boolean, suppressRerendering?: boolean): Styled {
  const node = element.getDomRef();
  if (node) for (const word of name.match(/\S+/g) ?? []) node.classList.toggle(word, present);
  else if (suppressRerendering === false) element.invalidate();
  return element;
}

/** Mixin that gives an element class the `StyleClassMethods`: `CustomStyleClassSupport.call(Class.prototype)`. */
export default function CustomStyleClassSupport(this: object): void {
  if (!(this instanceof Element)) return;

  Object.assign(this, methods);
  this.getMetadata().addPublicMethods(Object.keys(methods));

  const { clone } = this;
  this.clone = function (...args) {
    const copy = clone.apply(this, args);
    if (this.aCustomStyleClasses) copy.aCustomStyleClasses = [...this.aCustomStyleClasses];
    return copy;
  };
}
