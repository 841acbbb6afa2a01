const IDLE_AFTER_MS = 10_000;
const ACTIVITY_EVENTS = ["pointerdown", "pointermove", "pointerup", "keydown", "wheel", "scroll", "resize", "focus"];

interface Registration {
  callback: () => void;
  listener?: object;
}

let registrations: Registration[] = [];
let lastActivity = Date.now();

/** Tells whether anything is going on in the page, so that polling can rest while nothing is. */
export const act = {
  isActive(): boolean {
    return Date.now() - lastActivity < IDLE_AFTER_MS;
  },

  /** Marks activity. User input does so by itself; code calls it when it changes what is on screen. */
  refresh(): void {
    const wasActive = act.isActive();
    lastActivity = Date.now();
    if (!wasActive) for (const { callback, listener } of registrations) callback.call(listener);
  },

  /** Registers a callback for the change from inactive to active, with `listener` as its receiver. */
  attachActivate(callback: () => void, listener?: object): void {
    registrations = [...registrations, { callback, listener }];
  },

  detachActivate(callback: () => void, listener?: object): void {
    registrations = registrations.filter((entry) => entry.callback !== callback || entry.listener !== listener);
  },
};

for (const type of ACTIVITY_EVENTS)
  window.addEventListener(type, () => act.refresh(), { capture: true, passive: true });
