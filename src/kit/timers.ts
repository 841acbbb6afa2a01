export type TimerId = number;

type Method<T, Args extends unknown[]> = (this: T, ...args: Args) => unknown;

function resolve<T, Args extends unknown[]>(object: T, method: string | Method<T, Args>): Method<T, Args> {
  return typeof method === "string" ? (object as Record<string, Method<T, Args>>)[method] : method;
}

/** Calls a method on `object` once, never before the caller has returned. A name is looked up when the timer fires. */
export function delayedCall<T, Args extends unknown[] = []>(
  delay: number | undefined,
  object: T,
  method: string | Method<T, Args>,
  args?: Args,
): TimerId {
  return window.setTimeout(() => Reflect.apply(resolve(object, method), object, args ?? []), delay);
}

export function clearDelayedCall(id: TimerId | null | undefined): void {
  window.clearTimeout(id ?? undefined);
}

/** Calls a method on `object` repeatedly. A name is looked up once, when the timer first fires. */
export function intervalCall<T, Args extends unknown[] = []>(
  interval: number,
  object: T,
  method: string | Method<T, Args>,
  args?: Args,
): TimerId {
  let resolved: Method<T, Args> | undefined;
  return window.setInterval(() => Reflect.apply((resolved ??= resolve(object, method)), object, args ?? []), interval);
}

export function clearIntervalCall(id: TimerId | null | undefined): void {
  window.clearInterval(id ?? undefined);
}

/** Delayed calls that their owner cancels together, such as when it is destroyed. */
export class TimerGroup {
  private readonly pending = new Set<TimerId>();

  after(delay: number, action: () => void): void {
    const timer = delayedCall(delay, this, () => {
      this.pending.delete(timer);
      action();
    });
    this.pending.add(timer);
  }

  cancel(): void {
    for (const timer of this.pending) clearDelayedCall(timer);
    this.pending.clear();
  }
}
