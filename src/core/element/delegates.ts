import type { ControlEvent } from "../../kit/events";
import { dictionary } from "../../kit/objects";
import { createEvent } from "../../platform/dom";
import type Element from "../Element";
import { lettingScroll } from "../rendering/keptScroll";

type Handlers = { [name: `on${string}`]: ((event: ControlEvent) => unknown) | undefined };

/** An object whose methods `on` + event type (`ontap`, `onAfterRendering`) follow an element's events. */
export type EventDelegate = Handlers | object;

export interface DelegateEntry {
  oDelegate: EventDelegate;
  /** Whether clones of the element get the delegate too. */
  bClone: boolean;
  /** The receiver of the handlers, by default the delegate. True stands for whichever element dispatches. */
  vThis?: object | true;
}

/** Lists are replaced, never changed: a handler may add or remove delegates while its list is being walked. */
export type DelegateList = readonly DelegateEntry[];

/** Adds the original's delegates for clones to a clone's own, leaving out any that its `init` has added already. */
export function withClonedDelegates(own: DelegateList, original: DelegateList): DelegateList {
  const isNew = (entry: DelegateEntry) => own.every(({ oDelegate }) => oDelegate !== entry.oDelegate);
  return original.length === 0 ? own : own.concat(original.filter((entry) => entry.bClone && isNew(entry)));
}

/** Calls the handlers of the before-delegates, the element and the delegates, until one stops all further handlers. */
export function dispatch(element: Element, event: ControlEvent): void {
  const name = handlerNameOf(event.type);
  callDelegates(element.aBeforeDelegates, element, name, event);
  callHandler(element, element, name, event);
  callDelegates(element.aDelegates, element, name, event);
}

/** Sends `receiver` an event of the framework's own making, such as "AfterRendering". */
export function notify(receiver: Element, type: string, source: Element = receiver): void {
  receiver._handleEvent(createEvent(type, { srcControl: source }));
}

function callDelegates(entries: DelegateList, element: Element, name: keyof Handlers, event: ControlEvent): void {
  for (const { oDelegate, vThis, bClone } of entries) {
    const call = () => callHandler(oDelegate, vThis === true ? element : (vThis ?? oDelegate), name, event);
    // Delegates for clones come from `addEventDelegate`, which is the applications' way.
    if (bClone && name === "onAfterRendering" && name in oDelegate) lettingScroll(call);
    else call();
  }
}

function callHandler(owner: object, receiver: object, name: keyof Handlers, event: ControlEvent): void {
  const handler = (owner as Handlers)[name];
  if (handler && !event.isImmediateHandlerPropagationStopped()) handler.call(receiver, event);
}

const handlerNames: Record<string, keyof Handlers> = dictionary();

/** Keeps the names, because looking a member up by a newly joined text is slow. */
function handlerNameOf(type: string): keyof Handlers {
  return (handlerNames[type] ??= `on${type}`);
}
