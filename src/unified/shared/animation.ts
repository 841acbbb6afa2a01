import Parameters from "../../core/theming/Parameters";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";

const lacksTransitions = () => Boolean(Device.browser.msie) && Device.browser.version < 10;

export const isAnimationOn = (): boolean => getCore().getConfiguration().getAnimation();

/** The milliseconds that a theme parameter gives to a transition, or 0 if nothing is animated. */
export function transitionTime(parameter: string, animated = isAnimationOn()): number {
  if (!animated || lacksTransitions()) return 0;
  return Number.parseInt(Parameters.get(parameter) ?? "", 10) || 0;
}
