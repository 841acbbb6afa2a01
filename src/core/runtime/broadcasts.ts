/*
 * Carries a change of theme or localization to the objects in the core's registries by calling
 * them directly. In both functions shared state is renewed first, such as theme parameters, root
 * element marks and models, because the objects read it while they react.
 */
import ManagedObject from "../../base/ManagedObject";
import { relocalizeModels } from "../../base/managed/valueFlow";
import { findLoaded } from "../../kit/load";
import { createEvent } from "../../platform/dom";
import type Core from "../Core";
import type { LocalizationChanges } from "./Configuration";
import { markDirection, markLanguage } from "./rootElement";

// Changes that concern the whole page reach every object before the core's listeners hear of them.

export function broadcastThemeChange(core: Core, theme: string): void {
  findLoaded("qel/ui/core/theming/Parameters")?.reset(true);
  for (const element of Object.values(core.mElements)) {
    // `Object.values` took a snapshot, so an element may have been destroyed by the handler of an
    // earlier one.
    if (!element.bIsDestroyed) element._handleEvent(createEvent("ThemeChanged", { theme, srcControl: element }));
  }
}

export function broadcastLocalizationChange(core: Core, changes: LocalizationChanges): void {
  const configuration = core.getConfiguration();
  markLanguage(configuration.getLanguage());
  // Tests for the key, not its value, since a switch back to `rtl: false` needs the same work.
  if ("rtl" in changes) {
    markDirection(configuration.getRTL());
    core._updateThemeUrls(core.sTheme);
    core.oThemeCheck?.fireThemeChangedEvent(true);
    for (const area of Object.values(core.mUIAreas)) area.invalidate();
  }

  // All models reload before any binding formats its value anew.
  relocalizeModels(core);
  const objects = [core.mUIAreas, core.mObjects.component, core.mElements].flatMap((registry) =>
    Object.values<ManagedObject>(registry),
  );
  for (const phase of [1, 2] as const) {
    for (const object of objects) ManagedObject._handleLocalizationChange.call(object, phase);
  }
}
