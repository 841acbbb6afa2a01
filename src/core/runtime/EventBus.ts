import { declareClass, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import BaseObject from "../../base/Object";
import { assert } from "../../kit/assert";
import { dictionary } from "../../kit/objects";
import { type Registry } from "./registry";

/** No channel name means the default channel. */
type ChannelId = string | null | undefined;

export type BusListener<Data = Record<string, unknown>> = (channelId: ChannelId, eventId: string, data: Data) => void;

type OnChannel<Data> = [channelId: ChannelId, eventId: string, fn: BusListener<Data>, listener?: object | null];
type OnDefaultChannel<Data> = [eventId: string, fn: BusListener<Data>, listener?: object | null];
type Subscription<Data> = OnChannel<Data> | OnDefaultChannel<Data>;

/**
 * Publish and subscribe by channel and event id. Listeners are called at once, in the order of subscription. The
 * channel "qel.ui" belongs to the framework: applications may listen to it but must not publish on it.
 */
@published
export default class EventBus extends declareClass(BaseObject, "qel.ui.core.EventBus") {
  readonly _defaultChannel: EventProvider;
  _mChannels: Registry<EventProvider>;

  constructor() {
    super();
    this._defaultChannel = new EventProvider();
    this._mChannels = dictionary();
  }

  /** Subscribes a function to an event of a channel. It runs on `listener`, or else on the bus. */
  subscribe<Data>(...subscription: Subscription<Data>): this {
    const [channelId, eventId, fn, listener] = checkSubscription("subscribe", subscription);
    const channel = channelId ? (this._mChannels[channelId] ??= new EventProvider()) : this._defaultChannel;
    channel.attachEvent(eventId, fn as () => void, listener ?? undefined);
    return this;
  }

  /** Ends a subscription. It takes the same function and listener that were subscribed. */
  unsubscribe<Data>(...subscription: Subscription<Data>): this {
    const [channelId, eventId, fn, listener] = checkSubscription("unsubscribe", subscription);
    const channel = this._findChannel(channelId);
    channel?.detachEvent(eventId, fn as () => void, listener ?? undefined);
    if (channelId && channel && !hasSubscribers(channel)) delete this._mChannels[channelId];
    return this;
  }

  /** Calls the subscribers of an event at once, on the given channel or else the default one. */
  publish(eventId: string, data?: object): void;
  publish(channelId: ChannelId, eventId: string, data?: object): void;
  publish(...args: unknown[]): void {
    const namesChannel = args.length > 2 || typeof args[1] === "string";
    const [channelId, eventId, given] = (namesChannel ? args : [undefined, ...args]) as [ChannelId, string, object?];
    const data = given || {};
    checkAddress("publish", channelId, eventId);
    assert(typeof data === "object", "EventBus.publish: oData must be an object");

    const subscribers = this._findChannel(channelId)?.mEventRegistry[eventId]?.slice() ?? [];
    for (const { fFunction, oListener } of subscribers) {
      Reflect.apply(fFunction, oListener ?? this, [channelId, eventId, data]);
    }
  }

  override getInterface(): this {
    return this;
  }

  override destroy(): void {
    for (const channel of [this._defaultChannel, ...Object.values(this._mChannels)]) channel.destroy();
    this._mChannels = dictionary();
    super.destroy();
  }

  private _findChannel(channelId: ChannelId): EventProvider | undefined {
    return channelId ? this._mChannels[channelId] : this._defaultChannel;
  }
}

function hasSubscribers(channel: EventProvider): boolean {
  return Object.keys(channel.mEventRegistry).some((eventId) => channel.hasListeners(eventId));
}

function checkAddress(operation: string, channelId: unknown, eventId: unknown): void {
  const prefix = `EventBus.${operation}:`;
  assert(!channelId || typeof channelId === "string", `${prefix} sChannelId must be empty or a non-empty string`);
  assert(eventId && typeof eventId === "string", `${prefix} sEventId must be a non-empty string`);
}

/** Brings both forms of a subscription into the one with a channel. */
function checkSubscription<Data>(operation: string, given: Subscription<Data>): OnChannel<Data> {
  const subscription = (typeof given[1] === "function" ? [undefined, ...given] : given) as OnChannel<Data>;
  const [channelId, eventId, fn, listener] = subscription;
  checkAddress(operation, channelId, eventId);
  assert(typeof fn === "function", `EventBus.${operation}: fnFunction must be a function`);
  assert(!listener || typeof listener === "object", `EventBus.${operation}: oListener must be empty or an object`);
  return subscription;
}
