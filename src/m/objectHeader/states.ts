// Which of its attributes and statuses a header shows.

import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ObjectHeader from "./ObjectHeader";

export interface States {
  attributes: Control[];
  statuses: Control[];
}

export function isStatusToShow(status: Control): boolean {
  return isA(status, "qel.m.ObjectStatus") ? !status._isEmpty() : isA(status, "qel.m.ProgressIndicator");
}

/**
 * Returns the attributes and statuses to show. The others report their next change to the header, which may then show
 * them.
 */
export function chooseStates(rm: RenderWriter, header: ObjectHeader): States {
  function admit(control: Control, hasContent: boolean): boolean {
    if (hasContent && control.getVisible()) return true;
    rm.cleanupControlWithoutRendering(control);
    control.bOutput = false;
    return false;
  }
  return {
    attributes: header.getAttributes().filter((attribute) => admit(attribute, !attribute._isEmpty())),
    statuses: header._getAllStatuses().filter((status) => admit(status, isStatusToShow(status))),
  };
}
