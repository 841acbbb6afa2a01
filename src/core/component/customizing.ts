import { getObject } from "../../kit/objects";
import type { ViewType } from "../enums";
import type { ViewSettings } from "../mvc/viewFactory";
import type CustomizingConfiguration from "./CustomizingConfiguration";

/** What fills an extension point. */
export interface ViewExtension {
  className?: "qel.ui.core.Fragment" | "qel.ui.core.mvc.View";
  fragmentName?: string;
  viewName?: string;
  type?: ViewType;
}

export interface ControllerExtension {
  controllerName: string;
}

/** How a component changes the views and controllers of the one it extends. Each section is keyed by their names. */
export interface Customizing {
  "qel.ui.viewReplacements"?: Record<string, ViewSettings>;
  /** By view name, then by the name of the extension point. */
  "qel.ui.viewExtensions"?: Record<string, Record<string, ViewExtension>>;
  /** By view name, then by the control's local id, then by property. */
  "qel.ui.viewModifications"?: Record<string, Record<string, Record<string, unknown>>>;
  "qel.ui.controllerExtensions"?: Record<string, ControllerExtension>;
}

/**
 * Returns the customizing registry without loading it. It exists only once a component with customizing has started.
 */
export function findCustomizing(): typeof CustomizingConfiguration | undefined {
  return getObject("qel.ui.core.CustomizingConfiguration");
}
