// The transitions for browsers without CSS transitions.

import type Control from "../../core/Control";
import { restyle, type Transition } from "./transitionSteps";

const SLIDE_MS = 300;
const FADE_MS = 500;

/** Animates a page's styles and then calls `finish`; at once if the page is not rendered. */
function animate(page: Control, styles: Record<string, string>, duration: number, finish?: () => void): void {
  // The old page is hidden and `done` called from `finish`, so it has to run even when there is no
  // node to animate.
  if (page.getDomRef()) page.$().animate(styles, duration, finish);
  else finish?.();
}

function slideOver(from: Control, to: Control, toStart: string, fromEnd: string, done: () => void): void {
  // Placed beside the container's view while still hidden, so that the page does not flash up at
  // its final position.
  to.$().css("left", toStart);
  restyle(to, { remove: ["Hidden"] });
  animate(to, { left: "0%" }, SLIDE_MS);
  animate(from, { left: fromEnd }, SLIDE_MS, () => {
    // Hidden before `left` goes back to 0; in the other order the old page would jump back into
    // view.
    restyle(from, { add: ["Hidden"] });
    from.$().css("left", "0");
    done();
  });
}

export const slide: Transition = {
  to: (from, to, done) => slideOver(from, to, "100%", "-100%", done),
  back: (from, to, done) => slideOver(from, to, "-100%", "100%", done),
};

export const fade: Transition = {
  to(from, to, done) {
    to.$().css("opacity", "0");
    restyle(to, { remove: ["Hidden"] });
    animate(to, { opacity: "1" }, FADE_MS, () => {
      restyle(from, { add: ["Hidden"] });
      done();
    });
  },

  back(from, to, done) {
    restyle(to, { remove: ["Hidden"] });
    animate(from, { opacity: "0" }, FADE_MS, () => {
      restyle(from, { add: ["Hidden"] });
      // `back` does not set the opacity of its target, so a page that has faded out must be opaque
      // again for its next showing.
      from.$().css("opacity", "1");
      done();
    });
  },
};

export { slide as door, slide as flip };
