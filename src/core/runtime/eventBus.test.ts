/*
 * Pins down how `publish` tells its argument forms apart and what happens when subscriptions
 * change during a delivery.
 */
import { expect, it, vi } from "vitest";
import EventBus from "./EventBus";

it("reads every form of publishing, and keeps channels apart", () => {
  const bus = new EventBus();
  const listener = {};
  const [plain, onChannel] = [vi.fn(), vi.fn()];
  // "__proto__" serves as a channel name to prove that channels are kept as plain keys and do not
  // touch a prototype.
  bus.subscribe("ring", plain).subscribe("__proto__", "ring", onChannel, listener);

  bus.publish("ring");
  bus.publish("ring", { times: 2 });
  // Two strings mean channel and event; the missing data arrives as an empty object.
  bus.publish("__proto__", "ring");
  bus.publish("unheard", "ring", { times: 3 });

  expect(plain.mock.calls).toEqual([
    [undefined, "ring", {}],
    [undefined, "ring", { times: 2 }],
  ]);
  expect(onChannel.mock.calls).toEqual([["__proto__", "ring", {}]]);
  expect(plain.mock.contexts[0]).toBe(bus);
  expect(onChannel.mock.contexts[0]).toBe(listener);
  expect(Object.keys(bus._mChannels)).toEqual(["__proto__"]);
});

it("calls those who were subscribed when publishing began, and drops a channel with its last subscriber", () => {
  const bus = new EventBus();
  const [second, late] = [vi.fn(), vi.fn()];
  const first = () => {
    bus.unsubscribe("door", "ring", first).unsubscribe("door", "ring", second).subscribe("door", "ring", late);
  };
  bus.subscribe("door", "ring", first).subscribe("door", "ring", second);

  // `first` removes `second` and adds `late` during the delivery, yet `second` is still called and
  // `late` is not.
  bus.publish("door", "ring");
  expect([second.mock.calls.length, late.mock.calls.length]).toEqual([1, 0]);

  // `late` was subscribed without a listener object, so this call matches nothing and the channel
  // stays.
  bus.unsubscribe("door", "ring", late, {});
  expect(bus._mChannels.door).toBeDefined();
  bus.unsubscribe("door", "ring", late);
  expect(bus._mChannels.door).toBeUndefined();
});
