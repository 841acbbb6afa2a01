import { log } from "../kit/log";
import { dictionary } from "../kit/objects";
import { declareClass, published } from "./classes";
import Event, { type EventParameters } from "./Event";
import { callApplication } from "./managed/sparedModels";
import BaseObject from "./Object";

/** A handler that wants the data given at attachment states the type of that second parameter itself. */
export type EventHandler<Fired = Event> = (event: Fired, data: never) => unknown;

/** A handler with the object it runs on, optionally preceded by data that it receives after the event. */
export type AttachArguments<Fired = Event> =
  | [handler: EventHandler<Fired>, listener?: object | null]
  | [data: {} | null | undefined, handler: EventHandler<Fired>, listener?: object | null];

/** For a preventable event, whether the default action may go on; else the source. */
export type FireResult<Source, Preventable> = Preventable extends true ? boolean : Source;

export interface ListenerRecord {
  fFunction: EventHandler<never>;
  oListener?: object;
  oData?: unknown;
  bOnce?: boolean;
}

/** The listeners of each event id, in the order of attachment. An id without listeners has no entry. */
export type EventRegistry = Record<string, ListenerRecord[]>;

/** An object with named events. */
@published
export default class EventProvider extends declareClass(BaseObject, "qel.ui.base.EventProvider") {
  mEventRegistry: EventRegistry = dictionary();

  static getEventList(provider: EventProvider): EventRegistry {
    return provider.mEventRegistry;
  }

  /** Attaches a handler to an event. It runs on the listener object, or else on the provider. */
  attachEvent<Parameters = EventParameters, Source = this>(
    eventId: string,
    ...registration: AttachArguments<Event<Parameters, Source>>
  ): this {
    return addRecord(this, eventId, toRecord(registration, false));
  }

  attachEventOnce<Parameters = EventParameters, Source = this>(
    eventId: string,
    ...registration: AttachArguments<Event<Parameters, Source>>
  ): this {
    return addRecord(this, eventId, toRecord(registration, true));
  }

  /** Removes what was attached with this same handler and listener object. */
  detachEvent(eventId: string, handler: EventHandler<never>, listener?: object | null): this {
    removeRecords(
      this,
      eventId,
      (record) => record.fFunction === handler && record.oListener === (listener ?? undefined),
    );
    return this;
  }

  /** Calls the listeners at once; with bubbling, those of the eventing parents after them. */
  fireEvent<Preventable extends boolean = false>(
    eventId: string,
    parameters?: object | string | null,
    allowPreventDefault?: Preventable,
    enableEventBubbling?: boolean,
  ): FireResult<this, Preventable> {
    let prevented = false;
    if (enableEventBubbling || eventId in this.mEventRegistry) {
      const event = new Event(eventId, this, parameters ?? {});
      dispatch(this, event, enableEventBubbling);
      prevented = event.bPreventDefault;
    }
    return (allowPreventDefault ? !prevented : this) as FireResult<this, Preventable>;
  }

  hasListeners(eventId: string): boolean {
    return this.mEventRegistry[eventId]?.length > 0;
  }

  /** Returns the provider to which a bubbling event goes next. */
  getEventingParent(): EventProvider | null | undefined {
    return undefined;
  }

  override toString(): string {
    return `EventProvider ${this.getMetadata().getName()}`;
  }

  override destroy(): void {
    this.mEventRegistry = dictionary();
    super.destroy();
  }
}

function toRecord(registration: unknown[], once: boolean): ListenerRecord {
  const [data, handler, listener] = typeof registration[0] === "function" ? [undefined, ...registration] : registration;
  return { fFunction: handler, oListener: listener ?? undefined, oData: data, bOnce: once } as ListenerRecord;
}

/** Adds a listener. Without a function, as after a slip of the pen, it logs where it was called and adds nothing. */
function addRecord<Provider extends EventProvider>(provider: Provider, eventId: string, record: ListenerRecord) {
  if (typeof record.fFunction === "function") (provider.mEventRegistry[eventId] ??= []).push(record);
  else log.error(new TypeError(`The handler for the event "${eventId}" of ${provider.toString()} is not a function`));
  return provider;
}

/** Removes the matching listeners of an event, and returns whether there were any. */
function removeRecords(
  provider: EventProvider,
  eventId: string,
  matches: (record: ListenerRecord) => boolean,
): boolean {
  const registry = provider.mEventRegistry;
  const records = registry[eventId];
  if (!records) return false;

  const remaining = records.filter((record) => !matches(record));
  if (remaining.length > 0) registry[eventId] = remaining;
  else delete registry[eventId];
  return remaining.length < records.length;
}

function dispatch(provider: EventProvider, event: Event<unknown>, bubbles?: boolean): void {
  for (const record of provider.mEventRegistry[event.sId]?.slice() ?? []) {
    const usedUp = record.bOnce && !removeRecords(provider, event.sId, (other) => other === record);
    if (usedUp) continue;
    const call = () => Reflect.apply(record.fFunction, record.oListener ?? provider, [event, record.oData]);
    // An event with an underscore is the framework's own, so its listeners are part of the setter that fires it.
    if (event.sId.startsWith("_")) call();
    else callApplication(call);
  }

  const parent = bubbles && !event.bCancelBubble && provider.getEventingParent();
  if (parent) dispatch(parent, event, bubbles);
}
