/*
 * Implements a promise on top of a Deferred, which keeps the outcome and the reactions. Executors
 * and thenables both answer through `_settleBy`, which accepts one answer and acts on it in a
 * timer. A fulfilment then goes through `_follow`, which repeats the process until the value is no
 * thenable, while a rejection goes straight to the Deferred. Chaining and the combinators build
 * new promises from these same steps.
 */
import { Deferred } from "../platform/dom";
import { log } from "./log";

type Settle = (outcome?: unknown) => void;
type Reaction = ((outcome: never) => unknown) | null;

interface Thenable {
  then(onFulfilled: Settle, onRejected: Settle): unknown;
}

function isThenable(value: unknown): value is Thenable {
  return typeof (value as Partial<Thenable> | null | undefined)?.then === "function";
}

/** A promise for web views that have none. Every settlement happens in a timer of its own. */
export class FallbackPromise {
  private readonly _oDeferred = Deferred<unknown, unknown>();

  constructor(executor: (resolve: Settle, reject: Settle) => void) {
    // Checked before `_settleBy`, whose catch would turn the error into a rejection instead of
    // throwing it to the caller.
    if (typeof executor !== "function") throw new TypeError("Argument is not a function");
    this._settleBy(executor, () => {});
  }

  static resolve(value?: unknown): FallbackPromise {
    return value instanceof FallbackPromise ? value : new FallbackPromise((resolve) => resolve(value));
  }

  static reject(reason?: unknown): FallbackPromise {
    return new FallbackPromise((_, reject) => reject(reason));
  }

  static all(list: unknown[]): FallbackPromise {
    return new FallbackPromise((resolve, reject) => {
      // A list that is no array throws inside the executor, and so rejects the result.
      const entries = toPromises(list);
      const values: unknown[] = [];
      let pending = entries.length;
      // Without entries no reaction would ever run to count down to 0.
      if (pending === 0) resolve(values);
      for (const [index, entry] of entries.entries()) {
        entry.then((value: unknown) => {
          // Stored by index, since entries may settle in another order than that of the list.
          values[index] = value;
          if (--pending === 0) resolve(values);
        }, reject);
      }
    });
  }

  static race(list: unknown[]): FallbackPromise {
    return new FallbackPromise((resolve, reject) => {
      // Later entries also call these, but only the first answer counts. An empty list leaves the
      // promise pending.
      for (const entry of toPromises(list)) entry.then(resolve, reject);
    });
  }

  // oxlint-disable-next-line unicorn/no-thenable -- it is a promise
  then(onFulfilled?: Reaction, onRejected?: Reaction): FallbackPromise {
    return new FallbackPromise((resolve, reject) => {
      const react = (reaction: Reaction | undefined, passOn: Settle) => (outcome: unknown) => {
        try {
          // Resolving with the result lets a reaction return a promise, whose outcome is then
          // taken over.
          if (typeof reaction === "function") resolve(reaction(outcome as never));
          else passOn(outcome);
        } catch (error) {
          reject(error);
        }
      };
      void this._oDeferred.then(react(onFulfilled, resolve), react(onRejected, reject));
    });
  }

  catch(onRejected?: Reaction): FallbackPromise {
    return this.then(undefined, onRejected);
  }

  /** Lets an executor or a thenable decide the outcome. Only its first answer counts, and throwing is an answer. */
  private _settleBy(source: (resolve: Settle, reject: Settle) => void, onLateError: Settle): void {
    // Belongs to one source. A thenable being followed gets a flag of its own, as the executor's
    // is already set.
    let answered = false;
    const answer = (settle: Settle) => (outcome: unknown) => {
      if (!answered) setTimeout(() => settle(outcome), 0);
      // Set at the call and not in the timer, so that a second answer made before the timer fires
      // is ignored.
      answered = true;
    };
    const resolve = answer((value) => this._follow(value));
    const reject = answer((reason) => void this._oDeferred.reject(reason));

    try {
      source(resolve, reject);
    } catch (error) {
      // After an answer the outcome is fixed, so the error can only be reported, not turned into a
      // rejection.
      if (answered) onLateError(error);
      else reject(error);
    }
  }

  private _follow(value: unknown): void {
    if (!isThenable(value)) return void this._oDeferred.resolve(value);
    // The thenable may answer with another thenable, which leads back here after one more timer.
    this._settleBy(
      (resolve, reject) => value.then(resolve, reject),
      (error) => log.debug(`Promise: Error in then: ${String(error)}`),
    );
  }
}

function toPromises(list: unknown): FallbackPromise[] {
  if (!Array.isArray(list)) throw new TypeError("invalid argument");
  return list.map((entry) => FallbackPromise.resolve(entry));
}
