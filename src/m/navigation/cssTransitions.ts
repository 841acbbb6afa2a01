// The transitions that only switch classes and leave the movement to the style sheet. A page needs a moment in its
// starting state, or the browser skips the animation; the delays have been found by trial.

import type Control from "../../core/Control";
import Device from "../../kit/Device";
import { ANIMATION_END, TRANSITION_END, whenEnded } from "../shared/endEvents";
import { type PageState, restyle, type Transition } from "./transitionSteps";

/** One direction of a transition that turns both pages in space. */
interface Turn {
  containerClass: "qelMNavFlip" | "qelMNavDoor";
  /** The state in which the target appears. */
  entering: PageState;
  /** The state into which the other page goes. */
  leaving: PageState;
}

const isAndroid23 = () => Boolean(Device.os.android) && Device.os.version === 2.3;

/** Defers a transition by one task: on some phones a page stays black if it is shown in the task that rendered it. */
function inNextTask(start: () => void): void {
  setTimeout(start, 0);
}

/** Forces another layout on WebKit, which otherwise stacks the elements of a page that slides back in wrongly. */
function restackOnWebkit(page: Control): void {
  if (!Device.browser.webkit) return;
  const node = page.$();
  setTimeout(() => {
    node.css("box-shadow", "0em 1px 0em rgba(128, 128, 128, 0.1)");
    setTimeout(() => node.css("box-shadow", ""), 50);
  }, 0);
}

function slideOver(from: Control, to: Control, entering: PageState, leaving: PageState, done: () => void): void {
  whenEnded(from.$().add(to.$()), TRANSITION_END, 400, () => {
    restyle(to, { remove: ["Sliding", "Center"] });
    restyle(from, { add: ["Hidden"], remove: ["Sliding", leaving] });
    done();
  });
  restyle(to, { add: ["Sliding", "Center"], remove: [entering] });
  restyle(from, { add: ["Sliding", leaving], remove: ["Center"] });
}

export const slide: Transition = {
  to(from, to, done) {
    restyle(from, { add: ["Center"] });
    inNextTask(() => {
      restyle(to, { add: ["Right"], remove: ["Hidden"] });
      setTimeout(() => slideOver(from, to, "Right", "Left", done), 60);
    });
  },

  back(from, to, done) {
    restyle(to, { add: ["Left"], remove: ["Hidden"] });
    restyle(from, { add: ["Center"] });
    setTimeout(() => {
      restackOnWebkit(to);
      slideOver(from, to, "Left", "Right", done);
    }, 100);
  },
};

function fadePage(page: Control, start: PageState, end: PageState, from: Control, done: () => void): void {
  whenEnded(page.$(), TRANSITION_END, 600, () => {
    restyle(from, { add: ["Hidden"] });
    restyle(page, { remove: ["Fading", end] });
    done();
  });
  restyle(page, { add: ["Fading", end], remove: [start] });
}

export const fade: Transition = {
  to(from, to, done) {
    restyle(to, { add: ["Transparent"], remove: ["Hidden"] });
    setTimeout(() => fadePage(to, "Transparent", "Opaque", from, done), 10);
  },

  back(from, to, done) {
    restyle(from, { add: ["Opaque"] });
    restyle(to, { remove: ["Hidden"] });
    setTimeout(() => fadePage(from, "Opaque", "Transparent", from, done), 10);
  },
};

/** Switches the container's 3D perspective on or off. Does nothing on Android 2.3. */
function setPerspective(container: Control, { containerClass }: Turn, on: boolean): void {
  if (!isAndroid23() && !container.bIsDestroyed) container.$().toggleClass(containerClass, on);
}

function flipPages(container: Control, from: Control, to: Control, done: () => void, turn: Turn): void {
  setPerspective(container, turn, true);
  restyle(to, { add: [turn.entering], remove: ["Hidden"] });

  setTimeout(() => {
    whenEnded(from.$().add(to.$()), TRANSITION_END, 600, () => {
      restyle(to, { remove: ["Flipping"] });
      restyle(from, { add: ["Hidden"], remove: ["Flipping", turn.leaving] });
      setPerspective(container, turn, false);
      done();
    });
    restyle(to, { add: ["Flipping"], remove: [turn.entering] });
    restyle(from, { add: ["Flipping", turn.leaving] });
  }, 60);
}

function swingPages(container: Control, from: Control, to: Control, done: () => void, turn: Turn): void {
  setPerspective(container, turn, true);
  restyle(to, { add: [turn.entering], remove: ["Hidden"] });

  setTimeout(() => {
    whenEnded(from.$().add(to.$()), ANIMATION_END, 1000, () => {
      restyle(to, { remove: ["Dooring", turn.entering] });
      restyle(from, { add: ["Hidden"], remove: ["Dooring", turn.leaving] });
      setPerspective(container, turn, false);
      done();
    });
    restyle(to, { add: ["Dooring"] });
    restyle(from, { add: ["Dooring", turn.leaving] });
  }, 60);
}

function turning(move: typeof flipPages, forward: Turn, backward: Turn): Transition {
  return {
    to(from, to, done) {
      inNextTask(() => move(this, from, to, done, forward));
    },
    back(from, to, done) {
      move(this, from, to, done, backward);
    },
  };
}

export const flip = turning(
  flipPages,
  { containerClass: "qelMNavFlip", entering: "FlipNext", leaving: "FlipPrevious" },
  { containerClass: "qelMNavFlip", entering: "FlipPrevious", leaving: "FlipNext" },
);

export const door = turning(
  swingPages,
  { containerClass: "qelMNavDoor", entering: "DoorInNext", leaving: "DoorInPrevious" },
  { containerClass: "qelMNavDoor", entering: "DoorOutNext", leaving: "DoorOutPrevious" },
);
