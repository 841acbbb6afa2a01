import Parameters from "../../core/theming/Parameters";
import { getCore } from "../../kit/core";
import { lacksTransitions } from "../../kit/oldBrowsers";

export const isAnimationOn = (): boolean => getCore().getConfiguration().getAnimation();

/** Returns the milliseconds that a theme parameter gives to a transition, or 0 if nothing is animated. */
export function transitionTime(parameter: string, animated = isAnimationOn()): number {
  if (!animated || lacksTransitions()) return 0;
  return Number.parseInt(Parameters.get(parameter) ?? "", 10) || 0;
}
