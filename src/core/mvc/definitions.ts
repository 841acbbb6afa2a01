import { isA } from "../../base/classes";
import { toModelKey } from "../../base/managed/modelNames";
import { load } from "../../kit/load";
import { getOwn } from "../../kit/objects";
import type View from "./View";
import type { ViewSettings } from "./viewFactory";

/**
 * The settings by which a definition names its resource bundle. Without an alias the bundle becomes the default model.
 */
export interface BundleSettings {
  resourceBundleName?: string;
  resourceBundleUrl?: string;
  resourceBundleLocale?: string;
  resourceBundleAlias?: string;
}

export function refuseNameWithContent({ viewName, viewContent }: ViewSettings): void {
  if (viewName && viewContent) {
    throw new Error("View name and view content are given. There is no point in doing this, so please decide.");
  }
}

export function requireNameOrContent(settings: ViewSettings): void {
  refuseNameWithContent(settings);
  if (!settings.viewName && !settings.viewContent) {
    throw new Error("Neither view name nor view content is given. One of them is required.");
  }
}

/** Stores special settings among the view's properties, so that a clone gets them and reads the same definition. */
export function keepForClones(view: View, specialSettings: ViewSettings): void {
  Object.assign(view.mProperties, specialSettings);
}

/** Sets the definition's bundle as a model, unless the view is about to get a model of that name. */
export function offerResourceBundle(view: View, bundle: BundleSettings, { models }: ViewSettings): void {
  const { resourceBundleName: bundleName, resourceBundleUrl: bundleUrl, resourceBundleLocale: bundleLocale } = bundle;
  const alias = bundle.resourceBundleAlias || undefined;
  const isGiven = isA(models, "qel.ui.model.Model") ? !alias : models && getOwn(models, toModelKey(alias));
  if (isGiven || !(bundleName || bundleUrl)) return;

  const ResourceModel = load("qel/ui/model/resource/ResourceModel");
  view.setModel(new ResourceModel({ bundleName, bundleUrl, bundleLocale }), alias);
}
