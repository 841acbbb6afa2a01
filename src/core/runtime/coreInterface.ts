/*
 * Fixes two contracts with code outside the core: the method names that the public facade offers,
 * and the shape of a plugin. The names are a constant tuple of literals, so types can be derived
 * from it as well as a runtime list. `Core` is imported as a type only, which keeps this module
 * free of a runtime dependency on it.
 */
import type Core from "../Core";

/** What applications can reach of the core, through `qel.ui.getCore()`. */
// prettier-ignore
export const PUBLIC_METHODS = [
  "boot", "isInitialized", "isThemeApplied", "attachInitEvent", "attachInit",
  "getRenderManager", "createRenderManager", "getConfiguration", "setRoot", "createUIArea", "getUIArea", "getUIDirty",
  "getElementById", "getCurrentFocusedControlId", "getControl", "getComponent", "getTemplate",
  "lock", "unlock", "isLocked", "attachEvent", "detachEvent", "applyChanges", "getEventBus",
  "applyTheme", "setThemeRoot", "attachThemeChanged", "detachThemeChanged", "getStaticAreaRef",
  "registerPlugin", "unregisterPlugin", "getLibraryResourceBundle", "byId",
  "getLoadedLibraries", "loadLibrary", "loadLibraries", "initLibrary", "includeLibraryTheme",
  "setModel", "getModel", "hasModel", "isMobile",
  "attachControlEvent", "detachControlEvent", "attachIntervalTimer", "detachIntervalTimer",
  "attachParseError", "detachParseError", "fireParseError",
  "attachValidationError", "detachValidationError", "fireValidationError",
  "attachFormatError", "detachFormatError", "fireFormatError",
  "attachValidationSuccess", "detachValidationSuccess", "fireValidationSuccess",
  "attachLocalizationChanged", "detachLocalizationChanged", "attachLibraryChanged", "detachLibraryChanged",
  "isStaticAreaRef", "createComponent", "getRootComponent", "getApplication", "setMessageManager", "getMessageManager",
] as const;

/** Extends the core. It is started during the initialisation, or at once when that is over. */
export interface CorePlugin {
  /**
   * Both hooks are optional, so a plugin may implement just one of them. `duringInit` may be
   * missing too, and an implementation must not count on getting a boolean.
   */
  startPlugin?(core: Core, duringInit?: boolean): void;
  stopPlugin?(core: Core): void;
}
