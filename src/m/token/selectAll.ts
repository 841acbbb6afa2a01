import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";

/** Ctrl+A, or Command+A. */
export const isSelectAll = (event: ControlEvent): boolean =>
  event.which === KeyCodes.A && (event.ctrlKey || event.metaKey);
