import library from "jquery";

/** The DOM library: `$(selector)`, `$(node)` and `$(html)` make element sets. It sends no requests (see `kit/http.ts`). */
export const $ = library;

export type ElementSet<Node = HTMLElement> = JQuery<Node>;

export function isElementSet(value: unknown): value is ElementSet {
  return value instanceof library;
}

export const Deferred = library.Deferred;
export type Deferred<Value = void, Reason = unknown> = JQuery.Deferred<Value, Reason>;

/** One finger on the screen, or the mouse pointer in its place. */
export type TouchPoint = Pick<
  Touch,
  "identifier" | "target" | "pageX" | "pageY" | "clientX" | "clientY" | "screenX" | "screenY"
>;

export type TouchPoints = ArrayLike<TouchPoint> & Iterable<TouchPoint>;

/**
 * The event object that listeners of element sets receive. Key, mouse and touch members have a value on events of
 * their kind only. Higher layers add their operations by merging into this interface and calling `extendEvents`.
 */
export interface DomEvent<Native extends Event = Event> {
  type: string;
  target: HTMLElement;
  currentTarget: HTMLElement;
  relatedTarget: HTMLElement | null;
  timeStamp: number;
  /** The browser's event; missing on an event that a script made from a type name. */
  originalEvent?: Native;
  data?: unknown;

  altKey: boolean;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;

  key: string;
  keyCode: number;
  charCode: number;
  which: number;

  button: number;
  buttons?: number;
  pageX: number;
  pageY: number;
  clientX: number;
  clientY: number;
  screenX: number;
  screenY: number;
  offsetX: number;
  offsetY: number;

  touches: TouchPoints;
  targetTouches: TouchPoints;
  changedTouches: TouchPoints;

  preventDefault(): void;
  isDefaultPrevented(): boolean;
  stopPropagation(): void;
  isPropagationStopped(): boolean;
  /** With `skipHandlers`, the remaining handlers and delegates of the current control are passed over as well. */
  stopImmediatePropagation(skipHandlers?: boolean): void;
  isImmediatePropagationStopped(): boolean;
}

/** Operations that higher layers add to element sets, by merging into this interface and calling `extendSets`. */
export interface ElementSetPlugins {}

type Listener<Node, Received> = (this: Node, event: Received) => unknown;

declare global {
  interface JQuery<TElement = HTMLElement> extends ElementSetPlugins {
    on<Received extends DomEvent = DomEvent>(types: string, listener: Listener<TElement, Received>): this;
    one<Received extends DomEvent = DomEvent>(types: string, listener: Listener<TElement, Received>): this;
    off<Received extends DomEvent = DomEvent>(types: string, listener: Listener<TElement, Received>): this;
    trigger(event: DomEvent): this;
  }
}

const EventObject = library.Event as unknown as {
  new (source: string | Event, members?: object): DomEvent;
  prototype: DomEvent;
};

/** Makes an event object from a type name, or wraps a browser event. `members` are laid over it. */
export function createEvent<Members extends object = object>(
  source: string | Event,
  members?: Members & Partial<DomEvent>,
): DomEvent & Members {
  return new EventObject(source, members) as DomEvent & Members;
}

/** Adds operations to every event object. Returns the former ones, for an override to call. */
export function extendEvents(operations: Partial<DomEvent> & ThisType<DomEvent>): DomEvent {
  const former = Object.create(null, Object.getOwnPropertyDescriptors(EventObject.prototype)) as DomEvent;
  Object.assign(EventObject.prototype, operations);
  return former;
}

/** Adds operations to every element set. */
export function extendSets(plugins: {
  [Name in keyof ElementSetPlugins]?: (this: ElementSet, ...args: never[]) => unknown;
}): void {
  Object.assign(library.fn, plugins);
}

/** Makes `:name` usable in selectors. */
export function addPseudoClass(name: string, matches: (element: HTMLElement) => boolean): void {
  Object.assign(library.expr.pseudos, { [name]: matches });
}

// Browsers make these listeners passive on the body and above, where they could then not prevent scrolling.
for (const type of ["touchstart", "touchmove"]) {
  library.event.special[type] = {
    setup(this: EventTarget, _data: unknown, _namespaces: unknown, listener: unknown) {
      this.addEventListener(type, listener as EventListener, { passive: false });
    },
  };
}
