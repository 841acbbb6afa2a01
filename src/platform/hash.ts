import { toWellFormed } from "./encoding";

/** Which way a change of the hash moved through the browser's history. A new entry counts as forwards. */
export type HistoryDirection = "Backwards" | "Forwards" | "Unknown";

export type ChangeHandler = (newHash: string, oldHash: string) => void;

interface Change {
  newHash: string;
  oldHash: string;
  direction: HistoryDirection;
}

/** Each history entry keeps its number under this key of its state, which tells a step back from a step forward. */
const POSITION = "qelHistoryPosition";

const changeHandlers = new Set<ChangeHandler>();
const startHandlers: ((hash: string) => void)[] = [];
const unreported: Change[] = [];
let current: { hash: string; position: number } | undefined;
let lastDirection: HistoryDirection = "Unknown";
let isReporting = false;

/** Watches the hash of the page's URL. Hashes are given and reported without the "#", and not encoded. */
export const hashListener = {
  subscribe(handler: ChangeHandler): void {
    changeHandlers.add(handler);
  },

  unsubscribe(handler: ChangeHandler): void {
    changeHandlers.delete(handler);
  },

  onceStarted(handler: (hash: string) => void): void {
    startHandlers.push(handler);
  },

  isActive(): boolean {
    return current !== undefined;
  },

  start(): void {
    if (current) return;
    const hash = readHash();
    current = { hash, position: readPosition() ?? writePosition(0) };
    window.addEventListener("hashchange", () => checkForChange(false));
    reportAfter(() => {
      for (const handler of startHandlers.splice(0)) handler(hash);
    });
  },

  getHash: readHash,

  /** Returns the direction of the change that was reported last. */
  getDirection(): HistoryDirection {
    return lastDirection;
  },

  /** Adds an entry to the history, unless the page has that hash already. The change is reported within the call. */
  setHash(hash: string): void {
    if (hash !== readHash()) location.hash = toFragment(hash);
    checkForChange(false);
  },

  replaceHash(hash: string): void {
    if (hash !== readHash()) location.replace(new URL(toFragment(hash), location.href));
    checkForChange(true);
  },
};

function toFragment(hash: string): string {
  return `#${encodeURI(toWellFormed(hash))}`;
}

/** Returns the page's hash, decoded. One with a malformed escape is taken as it stands. */
function readHash(): string {
  const encoded = location.hash.slice(1);
  try {
    return decodeURI(encoded);
  } catch {
    return encoded;
  }
}

function readPosition(): number | undefined {
  return (history.state as { [POSITION]?: number } | null)?.[POSITION];
}

/** Numbers the current history entry. Somebody else's state keeps its members, and is left alone if it is no record. */
function writePosition(position: number): number {
  const state: object = history.state ?? {};
  if (Object.getPrototypeOf(state) === Object.prototype) history.replaceState({ ...state, [POSITION]: position }, "");
  return position;
}

function checkForChange(wasReplaced: boolean): void {
  const hash = readHash();
  if (current && hash !== current.hash) {
    const position = wasReplaced
      ? writePosition(current.position)
      : (readPosition() ?? writePosition(current.position + 1));
    unreported.push({ newHash: hash, oldHash: current.hash, direction: toDirection(position - current.position) });
    current = { hash, position };
  }
  if (!isReporting) reportAfter();
}

function toDirection(steps: number): HistoryDirection {
  if (steps === 0) return "Unknown";
  return steps < 0 ? "Backwards" : "Forwards";
}

/** Runs `firstReport`, then reports waiting changes in order. One that a handler makes waits for the present one. */
function reportAfter(firstReport?: () => void): void {
  isReporting = true;
  try {
    firstReport?.();
    for (let change = unreported.shift(); change; change = unreported.shift()) {
      lastDirection = change.direction;
      for (const handler of Array.from(changeHandlers)) handler(change.newHash, change.oldHash);
    }
  } finally {
    isReporting = false;
  }
}
