/*
 * Sets up the mobile library as it loads: declares it to the core, registers modules for loading
 * on first use, installs the factories through which other libraries make mobile controls, and
 * starts watching for resting fingers. Its export is the `qel.m` namespace object, filled with the
 * shared helpers and the form factor settings.
 */
import "../core/library";
import { lazyRequire, namespace } from "../core/runtime/lazyStubs";
import { VERSION } from "../core/runtime/version";
import { getCore } from "../kit/core";
import { load } from "../kit/load";
import "../kit/mobile";
import * as enums from "./enums";
import { controls, elements } from "./libraryClasses";
import BackgroundHelper from "./shared/BackgroundHelper";
import { getInvalidDate, getLocale, getLocaleData, isDate } from "./shared/dates";
import { applyFormFactor, closeKeyboard, isIos7Safari } from "./shared/environment";
import { installFactories } from "./shared/factories";
import ImageHelper from "./shared/ImageHelper";
import { watchRestingFingers } from "./shared/restingFingers";
import { getScrollDelegate, getTransformScroller } from "./shared/scrolling";
import { BaseFontSize, ScreenSizes } from "./shared/sizes";
import { countContained, find } from "./shared/touch";
import URLHelper from "./shared/URLHelper";

// Type names are derived from the exports of enums: `ButtonType` becomes "qel.m.ButtonType", so a
// new export there is declared without a change here.
getCore().initLibrary({
  name: "qel.m",
  version: VERSION,
  dependencies: ["qel.ui.core"],
  types: Object.keys(enums).map((name) => `qel.m.${name}`),
  interfaces: ["qel.m.IBar", "qel.m.IconTab", "qel.m.ObjectHeaderContainer"],
  controls,
  elements,
});

lazyRequire("qel.m.MessageToast", "show");
lazyRequire("qel.m.Support", "describe open");
lazyRequire("qel.m.PopupHelper", "calcPercentageSize");
lazyRequire("qel.m.InputODataSuggestProvider", "suggest");
// No method names are passed for these, since a name such as Router is used with `new` and not
// through a method.
for (const name of ["RouteMatchedHandler", "Router", "Target", "TargetHandler", "Targets"]) {
  lazyRequire(`qel.m.routing.${name}`);
}

if (isIos7Safari()) load("qel/m/ios7");

installFactories();
watchRestingFingers();

/**
 * Object.assign fills and returns its first argument, so importers of this module get the
 * namespace object itself and not a copy.
 */
export default Object.assign(namespace("qel.m"), applyFormFactor(), {
  getInvalidDate,
  getLocale,
  getLocaleData,
  isDate,
  getTransformScroller,
  getScrollDelegate,
  ScreenSizes,
  BaseFontSize,
  closeKeyboard,
  touch: Object.assign(namespace("qel.m.touch"), { find, countContained }),
  BackgroundHelper,
  ImageHelper,
  URLHelper,
});
