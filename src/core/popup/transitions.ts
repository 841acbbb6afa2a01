import { Deferred, type ElementSet } from "../../platform/dom";

/** Milliseconds, or the preset of 200 ms. */
export type Duration = number | "fast";

/** Animates a popup and calls `done` once at the end. An opening animation gets the root hidden, and has to show it. */
export type PopupAnimation = (root: ElementSet, duration: Duration, done: () => void) => void;

export const isDuration = (value: unknown): value is number => typeof value === "number" && value >= 0;

/** The animation and duration with which a popup opens, or closes. */
export class Transition {
  duration: Duration = "fast";
  private _fnComplete?: () => void;

  constructor(private animation: PopupAnimation) {}

  /** Sets the duration or the animation. Invalid values change nothing. */
  configure({ duration, animation }: { duration?: number | null; animation?: PopupAnimation | null }): void {
    if (isDuration(duration)) this.duration = duration;
    if (typeof animation === "function") this.animation = animation;
  }

  chooseDuration(requested: unknown): Duration {
    return isDuration(requested) ? requested : this.duration;
  }

  play(root: ElementSet, duration: Duration, done: () => void): void {
    const { animation } = this;
    const complete = () => {
      if (this._fnComplete !== complete) return;
      this._fnComplete = undefined;
      done();
    };
    this._fnComplete = complete;
    if (duration === 0) complete();
    else animation(root, duration, complete);
  }

  /** Completes the opening or closing now. The animation may go on, but nobody waits for it. */
  hurry(): void {
    this._fnComplete?.();
  }
}

/**
 * Creates the default animations of one popup. The fade-out waits for the fade-in, even if the root was replaced
 * meanwhile.
 */
export function createFades(): { fadeIn: PopupAnimation; fadeOut: PopupAnimation } {
  let fadedIn: Deferred = Deferred<void>().resolve();
  return {
    fadeIn(root, duration, done) {
      const current = (fadedIn = Deferred<void>());
      fade(root, "fadeIn", duration, () => {
        done();
        void current.resolve();
      });
    },
    fadeOut(root, duration, done) {
      void fadedIn.done(() => fade(root, "fadeOut", duration, done));
    },
  };
}

function fade(root: ElementSet, effect: "fadeIn" | "fadeOut", duration: Duration, done: () => void): void {
  if (root.length > 0) root[effect](duration, done);
  else done();
}
