import { peekModule } from "../../../../kit/modules";
import Support from "../../Support";
import type E2eTraceLib from "../../trace/E2eTraceLib";

/** Returns the trace module if it is loaded. It does not load it, since that wraps every request of the page. */
export function loadedTraceLib(): typeof E2eTraceLib | undefined {
  return peekModule("qel/ui/core/support/trace/E2eTraceLib") as typeof E2eTraceLib | undefined;
}

export function reportTrace(trace: string): void {
  Support.getStub().sendEvent("qelUiSupportTechInfoFinishedE2ETrace", { trace });
}
