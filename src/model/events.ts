import type Event from "../base/Event";
import type { AttachArguments as Registration, EventHandler } from "../base/EventProvider";

/** A handler for an event of a model or binding, which is described by its parameters alone. */
export type Handler<Parameters> = EventHandler<Event<Parameters>>;

export type AttachArguments<Parameters> = Registration<Event<Parameters>>;
