import type Event from "../base/Event";
import type EventProvider from "../base/EventProvider";

export type Handler<Parameters extends object = Record<string, unknown>> = (
  event: Event<Parameters>,
  data?: unknown,
) => void;

/** The arguments of an `attach…` method: a handler and its receiver, optionally after data for the handler. */
export type AttachArguments<Parameters extends object> =
  | [handler: Handler<Parameters>, listener?: object]
  | [data: unknown, handler: Handler<Parameters>, listener?: object];

export function attach<Provider extends EventProvider, Parameters extends object>(
  provider: Provider,
  eventId: string,
  args: AttachArguments<Parameters>,
): Provider {
  return provider.attachEvent(eventId, ...args);
}
