import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";

/** Tells whether the key is Ctrl+A or Command+A. */
export const isSelectAll = (event: ControlEvent): boolean =>
  event.which === KeyCodes.A && (event.ctrlKey || event.metaKey);
