import type Control from "../core/Control";
import type CoreElement from "../core/Element";
import { $, addPseudoClass, type ElementSet, extendSets } from "../platform/dom";
import { messageOf } from "../platform/errors";
import { getCaret, getSelectedText, hasCaret, selectText, setCaret } from "./caret";
import { findCore } from "./core";
import { firstFocusable, hasTabIndex, isFocusable, isTabbable, lastFocusable } from "./focusable";
import { log } from "./log";
import { getObject, isObject } from "./objects";
import { isExplorerBefore } from "./oldBrowsers";
import { denormalizeScrollLeftRTL, scrollLeftRTL, scrollRightRTL } from "./rtlScroll";

export { firstFocusable, isFocusable, isHidden, isTabbable, lastFocusable } from "./focusable";
export { denormalizeScrollBeginRTL, denormalizeScrollLeftRTL } from "./rtlScroll";

/** The pixels of one rem now: people change the size of their text while an application runs. */
export const pixelsPerRem = (): number => parseFloat(getComputedStyle(document.documentElement).fontSize) || 16;

/** A box in document coordinates. */
export interface Rect {
  top: number;
  left: number;
  width: number;
  height: number;
}

declare module "../platform/dom" {
  /** Unless it says otherwise, an operation looks at the first node of its set. */
  interface ElementSetPlugins {
    /** Returns the caret position in a single text field. Any other set returns itself. */
    cursorPos(): number;
    /** Focuses a single text field and puts the caret at `position`. */
    cursorPos(position: number): this;
    selectText(start: number, end: number): this;
    getSelectedText(): string;
    outerHTML(): string;
    rect(): Rect | null;
    /** Returns whether the point, in document coordinates, lies in the node's box or on its border. */
    rectContains(x: number, y: number): boolean;
    hasTabIndex(): boolean;
    firstFocusableDomRef(): HTMLElement | null;
    lastFocusableDomRef(): HTMLElement | null;
    /** Returns how far a right-to-left node is scrolled from its left end. */
    scrollLeftRTL(): number | undefined;
    scrollLeftRTL(position: number): this;
    /** Returns how far a right-to-left node is scrolled from its right end. */
    scrollRightRTL(): number | undefined;
    /** Returns the controls that own the set's nodes; nodes outside every control are left out. */
    control(): CoreElement[];
    control(index: number): CoreElement | undefined;
    /** Creates a control of the named class in each node. */
    qelui(className: string, id?: string, settings?: Record<string, unknown>): this;
  }
}

type Missing = null | undefined;

export function domById(id: string | Missing, view?: Window | null): HTMLElement | null {
  if (!id) return null;
  const { document } = view ?? window;
  const element = document.getElementById(id);
  const mayMatchNames = isExplorerBefore(8);
  return mayMatchNames && element?.id !== id ? findAmongNamesakes(document, id) : element;
}

function findAmongNamesakes(document: Document, id: string): HTMLElement | null {
  return Array.from(document.getElementsByName(id)).find((element) => element.id === id) ?? null;
}

/** Returns the element set for an id, which may hold any character. */
export function byId(id: string | Missing, context?: Element | Document | ElementSet | null): ElementSet {
  return id ? $(`#${$.escapeSelector(id)}`, context ?? undefined) : $();
}

/** Focuses a node, an element set or a control, and says whether that went without an error. */
export function focus(target: { focus(): unknown; id?: unknown } | Missing): boolean | undefined {
  if (!target) return undefined;
  try {
    target.focus();
    return true;
  } catch (error) {
    const id = typeof target.id === "string" && target.id ? ` (ID: '${target.id}')` : "";
    const reason = messageOf(error);
    log.warning(`Error when trying to focus a DOM element${id}: ${reason}`);
    return false;
  }
}

/** Returns the field for which a soft keyboard is open, if any. */
export function focusedField(): HTMLElement | undefined {
  const node = document.activeElement;
  return node instanceof HTMLElement && node.matches("input, textarea") ? node : undefined;
}

/** Returns whether `node` is the container or lies inside it. The document and the window lie inside nothing. */
export function containsOrEquals(container: Node | Missing, node: EventTarget | Missing): boolean {
  return !!container && isNode(node) && node !== document && container.contains(node);
}

/** Recognises a node by its shape, since `instanceof` fails for the nodes of another window. */
export function isNode(value: unknown): value is Node {
  return isObject(value) && typeof value.nodeType === "number";
}

export function isElement(node: Node | Missing): node is Element {
  return node?.nodeType === Node.ELEMENT_NODE;
}

export function ownerWindow(node: Node): Window {
  return node.ownerDocument?.defaultView ?? window;
}

/** Returns the control or element that rendered `node`. */
export function owningControl(node: EventTarget | Missing): CoreElement | undefined {
  const root = isNode(node) && $(node).closest("[data-qel-ui]").attr("id");
  return (root && findCore()?.byId(root)) || undefined;
}

function rectOf(element: HTMLElement): Rect {
  if (!element.getBoundingClientRect) {
    return { top: 10, left: 10, width: element.offsetWidth, height: element.offsetHeight };
  }
  const { top, left, width, height } = element.getBoundingClientRect();
  const { scrollX, scrollY } = ownerWindow(element);
  return { top: top + scrollY, left: left + scrollX, width, height };
}

function outerHtmlOf(element: HTMLElement): string {
  if (element.outerHTML) return element.outerHTML.trim();
  const wrapper = element.ownerDocument.createElement("div");
  wrapper.appendChild(element.cloneNode(true));
  return wrapper.innerHTML;
}

function createControlIn(node: HTMLElement, className: string, id?: string, settings?: Record<string, unknown>): void {
  const found = getObject(className.includes(".") ? className : `qel.ui.brallow.${className}`);
  if (!found) return;
  const ControlClass = found as new (id?: string, settings?: object) => Control;
  const press = settings?.press;
  new ControlClass(id, typeof press === "function" ? { ...settings, press: press.bind(node) } : settings).placeAt(node);
}

extendSets({
  cursorPos(position?: number) {
    const field = this.get(0);
    if (this.length !== 1 || !hasCaret(field)) return this;
    if (position === undefined) return getCaret(field);
    setCaret(field, position);
    return this;
  },
  selectText(start: number, end: number) {
    selectText(this.get(0), start, end);
    return this;
  },
  getSelectedText() {
    return getSelectedText(this.get(0));
  },
  outerHTML() {
    return this.length ? outerHtmlOf(this[0]) : "";
  },
  rect() {
    return this.length ? rectOf(this[0]) : null;
  },
  rectContains(x: number, y: number) {
    const box = this.rect();
    return !!box && x >= box.left && x <= box.left + box.width && y >= box.top && y <= box.top + box.height;
  },
  hasTabIndex() {
    return this.length > 0 && hasTabIndex(this[0]);
  },
  firstFocusableDomRef() {
    return firstFocusable(this.get(0));
  },
  lastFocusableDomRef() {
    return lastFocusable(this.get(0));
  },
  scrollLeftRTL(position?: number) {
    if (!this.length) return undefined;
    if (position === undefined) return scrollLeftRTL(this[0]);
    this[0].scrollLeft = denormalizeScrollLeftRTL(position, this[0]);
    return this;
  },
  scrollRightRTL() {
    return this.length ? scrollRightRTL(this[0]) : undefined;
  },
  control(index?: number) {
    const controls = this.toArray().flatMap((node) => owningControl(node) ?? []);
    return typeof index === "number" ? controls[index] : controls;
  },
  qelui(className: string, id?: string, settings?: Record<string, unknown>) {
    for (const node of this) createControlIn(node, className, id, settings);
    return this;
  },
});

addPseudoClass("qelFocusable", isFocusable);
addPseudoClass("qelTabbable", isTabbable);

/** Gives a node that is kept the attributes of the newly rendered one that it stands in for. */
export function adoptAttributes(node: Element, model: Element): void {
  for (const name of node.getAttributeNames()) if (!model.hasAttribute(name)) node.removeAttribute(name);
  for (const { name, value } of model.attributes) if (node.getAttribute(name) !== value) node.setAttribute(name, value);
}
