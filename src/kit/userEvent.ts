/** Returns whether the running code answers what the user has just done, as opposed to a timer or the network. */
export const isAnsweringUser = (): boolean => window.event instanceof UIEvent;

/** Where the user types. What happens there is an entry, and no decision about one. */
export const TEXT_FIELDS = "input:not([type=checkbox], [type=radio], [type=button]), textarea, [contenteditable=true]";

let moments = 0;
/** The decision that the running code carries out after a delay or a request, by its moment. */
let carriedOut = 0;
/** The decisions for which a handler of the application is still at work. */
const pending = new Set<number>();

/** Returns a higher number at each call, which orders what the user does. */
export const nextMoment = (): number => ++moments;

/** Returns whether the running code answers the user, or still carries out a press or the like that came after a moment. */
export const isDecidedSince = (moment: number): boolean =>
  isAnsweringUser() || [carriedOut, ...pending].some((decision) => decision > moment);

function findDecision(): number {
  const { event } = window;
  const isTyping = event?.target instanceof Element && event.target.matches(TEXT_FIELDS);
  return isAnsweringUser() && !isTyping ? nextMoment() : carriedOut;
}

/** Returns a callback that still carries out what the running code does, although it is called later. */
export function goingOn<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result {
  const decision = findDecision();
  if (!decision) return callback;
  return (...args) => {
    const former = carriedOut;
    carriedOut = decision;
    try {
      return callback(...args);
    } finally {
      carriedOut = former;
    }
  };
}

/** Notes what a handler of the application has returned. One that awaits something is at work until its promise settles. */
export function noteHandled(result: unknown): void {
  const decision = result instanceof Promise && findDecision();
  if (!decision) return;
  pending.add(decision);
  void (result as Promise<unknown>).finally(() => pending.delete(decision));
}
