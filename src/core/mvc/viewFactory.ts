import ManagedObject from "../../base/ManagedObject";
import { log } from "../../kit/log";
import { getObject, getOwn } from "../../kit/objects";
import type Model from "../../model/Model";
import { findCustomizing } from "../component/customizing";
import type { ViewType } from "../enums";
import type Controller from "./Controller";
import type { default as View, PreprocessorConfiguration } from "./View";

/** What a view is made from. Besides these it may hold any setting of the view's class. */
export interface ViewSettings {
  id?: string;
  type?: ViewType;
  viewName?: string;
  viewContent?: unknown;
  viewData?: unknown;
  controller?: Controller;
  preprocessors?: Record<string, PreprocessorConfiguration>;
  models?: Model | Record<string, Model>;
  [setting: string]: unknown;
}

/** A view name, or settings. */
export type ViewSource = string | ViewSettings;

const VIEW_CLASSES: Record<ViewType, string> = {
  XML: "qel.ui.core.mvc.XMLView",
  JS: "qel.ui.core.mvc.JSView",
  JSON: "qel.ui.core.mvc.JSONView",
  HTML: "qel.ui.core.mvc.HTMLView",
  Template: "qel.ui.core.mvc.TemplateView",
};

/**
 * Creates a view (`qel.ui.view([id,] view [, type])`). Writes the id, the type and any replacement from customizing
 * into the caller's settings.
 */
export function createView(idOrView?: ViewSource | null, view?: ViewSource, type?: ViewType): View {
  const hasId = typeof idOrView === "string" ? view !== undefined : !idOrView;
  const source = hasId ? view : idOrView;
  const settings: ViewSettings = typeof source === "string" ? { viewName: source } : (source ?? {});
  if (hasId && typeof idOrView === "string" && idOrView) settings.id = idOrView;
  if (type) settings.type = type;
  applyReplacement(settings);

  if (!settings.type) throw new Error("No view type specified.");
  const className = getOwn(VIEW_CLASSES, settings.type);
  if (!className) throw new Error(`Unknown view type ${settings.type} specified.`);
  const ViewClass = getObject<new (settings: ViewSettings) => View>(className)!;
  return new ViewClass(settings);
}

/** Returns the factory for one kind of view, such as `qel.ui.xmlview`. */
export function factoryOf(type: ViewType): (idOrView: ViewSource, view?: ViewSource) => View {
  return (idOrView, view) => createView(idOrView, view, type);
}

function applyReplacement(settings: ViewSettings): void {
  const customizing = findCustomizing();
  if (!customizing) return;

  const { viewName } = settings;
  const replacement = customizing.getViewReplacement(viewName, ManagedObject._sOwnerId);
  if (replacement) {
    log.info(
      `Customizing: View replacement for view '${viewName}' found and applied: ` +
        `${replacement.viewName} (type: ${replacement.type})`,
    );
    Object.assign(settings, replacement);
  } else {
    log.debug(`Customizing: no View replacement found for view '${viewName}'.`);
  }
}
