// Lets a sweep skip waiting: timers run on a fake clock, and animations jump to their end.

import { afterEach, beforeEach, vi } from "vitest";

const requestRealFrame = requestAnimationFrame.bind(window);
const setRealTimeout = setTimeout.bind(window);
const setRealInterval = setInterval.bind(window);
const clearRealInterval = clearInterval.bind(window);

type FakeTimers = NonNullable<Parameters<typeof vi.useFakeTimers>[0]>;

/** Longer than any delay after which a control still changes by itself. */
const LONGEST_DELAY_MS = 1100;

/** `toFake` names what runs on it; by default, everything does. */
export function useFakeClock(toFake?: FakeTimers["toFake"]): void {
  beforeEach(() => void vi.useFakeTimers({ toFake }));
  // A timer that is dropped with the clock would be awaited for ever by the framework's shared ones.
  afterEach(() => void vi.runOnlyPendingTimers());
}

/** Tells whether one of them may be awaited by a control, which no change of colour is. */
function finishAnimations(): boolean {
  const finite = document
    .getAnimations()
    .filter(({ playState, effect }) => playState === "running" && effect?.getTiming().iterations !== Infinity);
  for (const animation of finite) animation.finish();
  return finite.some((each) => !(each instanceof CSSTransition && /color|shadow/.test(each.transitionProperty)));
}

/** Waits for pictures and fonts, and until the browser has reported sizes, scrolling and ended transitions. */
async function nextPaint(): Promise<void> {
  await Promise.allSettled([...document.images].filter((image) => !image.complete).map((image) => image.decode()));
  await document.fonts.ready;
  await new Promise(requestRealFrame);
  await new Promise((resolve) => setRealTimeout(resolve));
}

/** Runs what is due. Since a frame takes real time, it waits for one only after an animation. */
export async function runTimers(): Promise<void> {
  for (let round = 0; round < 5; round++) {
    await Promise.resolve();
    vi.advanceTimersByTime(LONGEST_DELAY_MS);
    if (!finishAnimations()) return;
    await nextPaint();
  }
}

/** Runs timers without a delay while some work takes real time. In a browser, they come before the end of any animation. */
export async function withTimersDue<Result>(work: Promise<Result>): Promise<Result> {
  const running = setRealInterval(() => vi.advanceTimersByTime(0));
  return work.finally(() => clearRealInterval(running));
}

/** Brings the page to rest. */
export async function settle(): Promise<void> {
  vi.advanceTimersByTime(0);
  finishAnimations();
  await nextPaint();
  await runTimers();
}

/** Keeps the clock going until `work` is done, and then brings the page to rest. */
export async function complete<Result>(work: Result): Promise<Awaited<Result>> {
  const done = vi.fn();
  void Promise.resolve(work).then(done, done);
  for (let round = 0; round < 100; round++) {
    await settle();
    if (done.mock.calls.length > 0) return await work;
  }
  throw new Error("The page is at rest, but the work is not done");
}
