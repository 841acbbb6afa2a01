/*
 * Builds the object that applications reach as `qel.kit` from what the other modules export. It
 * starts with the object found at that path, or an empty one, joins the `mobile` flags to it
 * through `withLiveFlags`, and then assigns the members. A flag that the page has set beforehand
 * keeps the page's value, whereas another member of the same name is replaced. The spreads of
 * `modulePaths` and `strings` publish whatever those modules export, so a new export there becomes
 * a public member at once.
 */
import { act } from "./act";
import { arrayDiff } from "./arrayDiff";
import { assert } from "./assert";
import { debug, statistics } from "./debug";
import {
  byId,
  containsOrEquals,
  denormalizeScrollBeginRTL,
  denormalizeScrollLeftRTL,
  domById,
  focus,
  ownerWindow,
} from "./dom";
import { encodeHTML, encodeURL, escapeHTML } from "./encoders";
import {
  bindAnyEvent,
  checkMouseEnterOrLeave,
  ControlEvents,
  disableTouchToMouseHandling,
  PseudoEvents,
  unbindAnyEvent,
} from "./events";
import { handleF6GroupNavigation } from "./fastNavigation";
import { FrameOptions } from "./frameOptions";
import { sjax, syncGetJSON, syncGetText } from "./http";
import { globalEval, includeScript, includeStyleSheet } from "./includes";
import { createJSTokenizer, parseJS } from "./jsTokenizer";
import { KeyCodes } from "./keyCodes";
import { loadResource } from "./loadResource";
import { log } from "./log";
import { measure } from "./measure";
import { initMobile, mobile } from "./mobile";
import * as modulePaths from "./modulePaths";
import * as modules from "./modules";
import { each, equal, extend, forIn, getObject, getter, newObject, setObject, unique } from "./objects";
import { properties } from "./properties";
import { ResourceBundle, resources } from "./resources";
import { sanitizeHTML } from "./sanitize";
import { storage } from "./storage";
import * as strings from "./strings";
import { support } from "./support";
import { syncPoint } from "./syncPoint";
import { clearDelayedCall, clearIntervalCall, delayedCall, intervalCall, type TimerId } from "./timers";
import { uid } from "./uid";
import { getUriParameters } from "./uriParameters";
import { addUrlWhitelist } from "./urlAllowList";
import { Version } from "./version";
import { getParseError, isEqualNode, parseXML, serializeXML } from "./xml";

/** Makes a cancelling function return the kit, since applications chain such calls. */
function chainable(cancel: (id?: TimerId) => void): (id?: TimerId) => object {
  // `kit` is read only when the returned function is called. That matters because `chainable`
  // itself runs while the initializer of `kit` is still being evaluated, when reading the constant
  // would throw.
  return (id) => {
    cancel(id);
    return kit;
  };
}

/** Makes the flags members of `target` that read and write through, keeping any that the page has set there. */
function withLiveFlags<Flags extends object>(target: object, flags: Flags): Flags {
  // The names are taken once, so a flag added to `flags` later gets no accessor on `target`. A
  // member assigned to `target` afterwards under the name of a flag goes through the setter and
  // changes `flags`, instead of replacing the accessor.
  for (const name of Object.keys(flags)) {
    // One function serves both the page's early value and later assignments, so both end up in
    // `flags`, where modules that import the object see them.
    const set = (value: unknown) => Reflect.set(flags, name, value);
    // This must come before the accessor is defined, which would hide the page's value. If the
    // page has set true and the flag is false, true is written to `flags` first, and the getter
    // then returns it. `in` also finds inherited members.
    if (name in target) set(Reflect.get(target, name));
    // Nothing is stored on `target`: each read asks `flags`, so a change made there shows here
    // too.
    Object.defineProperty(target, name, { enumerable: true, get: () => Reflect.get(flags, name), set });
  }
  // This is the object passed in, not a copy, so references that the page already holds see the
  // flags and the members assigned next.
  return target as Flags;
}

/** The global `qel.kit`, for applications. The framework itself imports what it uses. */
export const kit = Object.assign(withLiveFlags(getObject<object>("qel.kit", 0) ?? {}, mobile), {
  // Modules
  ...modulePaths,
  require: modules.requireModule,
  declare: modules.declare,
  isDeclared: modules.isDeclared,
  getAllDeclaredModules: modules.getAllDeclaredModules,
  preloadModules: modules.preloadModules,
  _loadJSResourceAsync: modules.loadJSResourceAsync,
  _requirePath: modules.requirePath,
  syncPoint,

  // Resources
  loadResource,
  sjax,
  syncGetJSON,
  syncGetText,
  includeScript,
  includeStyleSheet,
  globalEval,
  properties,
  resources,
  util: { ResourceBundle },
  storage,

  // Diagnostics
  log,
  assert,
  measure,
  debug,
  statistics,

  // Objects and lists
  getObject,
  setObject,
  newObject,
  getter,
  extend,
  equal,
  each,
  forIn,
  unique,
  arrayDiff,

  // Texts
  ...strings,
  encodeHTML,
  escapeHTML,
  encodeURL,
  _sanitizeHTML: sanitizeHTML,
  addUrlWhitelist,
  getUriParameters,
  uid,
  Version,
  parseJS,
  _createJSTokenizer: createJSTokenizer,

  // XML
  parseXML,
  getParseError,
  serializeXML,
  isEqualNode,

  // Time
  delayedCall,
  intervalCall,
  clearDelayedCall: chainable(clearDelayedCall),
  clearIntervalCall: chainable(clearIntervalCall),
  act,

  // The page
  byId,
  domById,
  focus,
  containsOrEquals,
  ownerWindow,
  denormalizeScrollBeginRTL,
  denormalizeScrollLeftRTL,
  support,
  initMobile,
  FrameOptions,

  // Events
  ControlEvents,
  PseudoEvents,
  KeyCodes,
  bindAnyEvent,
  unbindAnyEvent,
  checkMouseEnterOrLeave,
  disableTouchToMouseHandling,
  handleF6GroupNavigation,
});
