import type { ControlEvent } from "../../kit/events";
import type Control from "../Control";

export type BrowserEventHandler<This> = (this: This, event: ControlEvent, ...args: never[]) => unknown;

/** One call of `attachBrowserEvent`. */
export interface BrowserEventBinding {
  /** One type, or several separated by blanks. */
  sEventType: string;
  fnHandler: BrowserEventHandler<never>;
  oListener: object;
  /** What is bound to the node: it calls the handler on the listener. */
  fnProxy: (...args: unknown[]) => unknown;
}

export function bindBrowserEvents(control: Control, bindings = control.aBindParameters): void {
  if (!bindings) return;
  const root = control.$();
  // Off first, because one flush may have rendered the control twice.
  for (const { sEventType, fnProxy } of bindings) root.off(sEventType, fnProxy).on(sEventType, fnProxy);
}

export function unbindBrowserEvents(control: Control, bindings = control.aBindParameters): void {
  if (!bindings) return;
  const root = control.$();
  for (const { sEventType, fnProxy } of bindings) root.off(sEventType, fnProxy);
}
