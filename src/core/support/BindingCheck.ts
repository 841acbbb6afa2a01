import { isA } from "../../base/classes";
import type { BindingInfo } from "../../base/managed/bindingInfo";
import type ManagedObject from "../../base/ManagedObject";
import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type Core from "../Core";

/** Data that is still on its way arrives within this time after a rendering, or else with the next one. */
const REST_MS = 1000;

type Source = Pick<BindingInfo, "path" | "model">;

/** Returns why a binding finds nothing, if it does. */
function faultOf(object: ManagedObject, { path = "", model: name }: Source, isList: boolean): string | undefined {
  const model = object.getModel(name);
  if (!model) return name ? `it has no model named "${name}"` : "it has no model";
  if (isA(model, "qel.ui.model.resource.ResourceModel")) return undefined;

  const context = object.getBindingContext(name);
  if (!path.startsWith("/") && !context) return `the path "${path}" is relative, and it has no binding context`;
  const isChecked = !isList || isA(model, "qel.ui.model.json.JSONModel");
  if (!isChecked || model.getProperty(path, context) !== undefined) return undefined;
  return `its model has nothing at "${model.resolve(path, context)}"`;
}

/** In debug mode, warns of shown elements whose bindings find nothing, as after a spelling mistake. */
const BindingCheck = {
  start(core: Core): void {
    const reported = new Set<string>();
    let timer: TimerId | undefined;
    const check = () => {
      const shown = Object.values(core.mElements).filter((element) => element.getUIArea());
      for (const { what, fault } of shown.flatMap((element) => BindingCheck.findFaults(element))) {
        if (!reported.has(what)) log.warning(fault);
        reported.add(what);
      }
    };
    core.attachEvent("UIUpdated", () => {
      clearDelayedCall(timer);
      timer = delayedCall(REST_MS, null, check);
    });
  },

  /** Lists an object's bindings that find nothing. `what` is the same for all rows of a list. */
  findFaults(object: ManagedObject): { what: string; fault: string }[] {
    return Object.entries(object.mBindingInfos).flatMap(([setting, info]) => {
      const sources: Source[] = info?.parts ?? (info ? [info] : []);
      return sources.flatMap((source) => {
        const fault = faultOf(object, source, !info?.parts);
        const what = [object.getMetadata().getName(), setting, source.model, source.path].join();
        return fault
          ? { what, fault: `The binding of "${setting}" of ${object.toString()} finds nothing: ${fault}` }
          : [];
      });
    });
  },
};

export default BindingCheck;
