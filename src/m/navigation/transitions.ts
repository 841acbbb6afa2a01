/*
 * Builds the table of page transitions by name. The animated ones come from the CSS module or the
 * scripted one, chosen once at load by what the browser supports.
 */
import { requirePath } from "../../kit/modules";
import { support } from "../../kit/support";
import * as cssTransitions from "./cssTransitions";
import type * as Scripted from "./scriptedTransitions";
import { restyle, type Transition, type TransitionFunction } from "./transitionSteps";

const switchAtOnce: TransitionFunction = (from, to, done) => {
  restyle(to, { remove: ["Hidden"] });
  restyle(from, { add: ["Hidden"] });
  done();
};

/**
 * `Scripted` is imported as a type only, so `requirePath` fetches that module just where it is
 * needed.
 */
const { slide, fade, flip, door } = support.cssTransitions
  ? cssTransitions
  : (requirePath("qel/internal/m/navigation/scriptedTransitions") as typeof Scripted);

/** The transitions by name, for all containers. */
export const transitions: Record<string, Transition> = {
  slide,
  fade,
  flip,
  door,
  show: { to: switchAtOnce, back: switchAtOnce },
};
