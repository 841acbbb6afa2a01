/*
 * Checks the settlement rules of the fallback promise with a table of cases. Each case creates a
 * promise, waits for it through a native one, and compares the result with an object that holds
 * either a value or a reason.
 */
import { expect, it } from "vitest";
import { FallbackPromise } from "./promise";

/**
 * The outcome is wrapped in an object, because the native promise would otherwise follow a reason
 * that is itself a thenable.
 */
const outcomeOf = (promise: FallbackPromise) =>
  new Promise((done) => {
    promise.then(
      (value) => done({ value }),
      (reason) => done({ reason }),
    );
  });

const fulfilled = (value: unknown) => FallbackPromise.resolve(value);
const rejected = (reason: unknown) => FallbackPromise.reject(reason);
const failure = new Error("failure");
const thenable = Promise.resolve(1);

function fail(): never {
  throw failure;
}

/**
 * The inner race of nothing never settles, so 2 wins. In the case for order, the thenable settles
 * later than 2, yet comes first by its index.
 */
const CASES: [string, () => FallbackPromise, object][] = [
  ["the first answer wins", () => new FallbackPromise((yes, no) => [yes(thenable), no(2), fail()]), { value: 1 }],
  ["a reason is not followed", () => rejected(thenable), { reason: thenable }],
  ["a throwing executor rejects", () => new FallbackPromise(fail), { reason: failure }],
  ["a throwing reaction rejects", () => fulfilled(1).then(fail), { reason: failure }],
  ["a missing reaction passes the outcome on", () => rejected(1).then(fail).then(), { reason: 1 }],
  ["a reaction's result is followed", () => rejected(1).catch(() => fulfilled(2)), { value: 2 }],
  ["all keeps the order", () => FallbackPromise.all([fulfilled(thenable), 2]), { value: [1, 2] }],
  ["all of nothing is fulfilled", () => FallbackPromise.all([]), { value: [] }],
  ["all fails with the first failure", () => FallbackPromise.all([1, rejected(2), rejected(3)]), { reason: 2 }],
  ["race takes the first", () => FallbackPromise.race([FallbackPromise.race([]), 2]), { value: 2 }],
  ["race needs a list", () => FallbackPromise.race("ab" as never), { reason: new TypeError("invalid argument") }],
];

it.each(CASES)("%s", async (_, create, outcome) => {
  expect(await outcomeOf(create())).toEqual(outcome);
});
