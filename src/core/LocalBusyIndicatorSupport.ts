import { log } from "../kit/log";
import Control from "./Control";

/**
 * Gives all controls `setDelay`, the older name of `setBusyIndicatorDelay`, when applied to `Control.prototype`.
 * @deprecated Every control has a busy indicator of its own.
 */
export default function LocalBusyIndicatorSupport(this: object): void {
  if (this !== Control.prototype) {
    log.error("Only controls can use the LocalBusyIndicator", this);
    return;
  }
  Object.assign(this, {
    setDelay(this: Control, delay: number): void {
      this.setBusyIndicatorDelay(delay);
    },
  });
}
