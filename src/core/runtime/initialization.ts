/*
 * Brings a booted core to its first rendering in a fixed order. Handlers come first, then plugins,
 * configured areas, the page's hook, the root component or application, and finally the waiting
 * listeners. All steps share the core and its configuration, and some clear the setting they have
 * used up. They run synchronously, so an exception in one of them keeps the later ones from
 * running.
 */
import { isA } from "../../base/classes";
import { globalEval } from "../../kit/includes";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { recogniseBy } from "../../platform/gestures/secondTap";
import { recognisePressed, showSameEntry } from "../control/pressedThing";
import type Core from "../Core";
import FocusHandler from "../FocusHandler";
import ResizeHandler from "../ResizeHandler";
import { requireClass } from "./lazyStubs";
import { renderAfterPresses } from "./renderLoop";
import ThemeCheck from "./ThemeCheck";

const COMPONENT = "qel.ui.core.Core.init()";

const note = (message: string) => log.info(message, "", COMPONENT);

/** Runs once the libraries are loaded and the document is ready, and ends with the first rendering. */
export function initialize(core: Core): void {
  note("Initializing");
  createHandlers(core);
  note("Initialized");
  // Set before any plugin, hook or application code runs, so that such code already finds the core
  // initialised.
  core.bInitialized = true;

  note("Starting Plugins");
  core.startPlugins();
  note("Plugins started");
  if (window["qel-ui-debug"]) load("qel/ui/core/support/BindingCheck").start(core);

  createConfiguredAreas(core);
  runInitHook(core);
  core.oThemeCheck?.fireThemeChangedEvent(true);
  startApplication(core);
  giveBodyItsRole(core);
  callInitListeners(core);
  core.renderPendingUIUpdates();
}

function createHandlers(core: Core): void {
  recogniseBy(recognisePressed, showSameEntry);
  renderAfterPresses(core);
  core.oFocusHandler = new FocusHandler(document.body, core);
  // The render manager gets the same handler as the core, so both work on one record of the focus.
  core.oRenderManager.oFocusHandler = core.oFocusHandler;
  core.oResizeHandler = new ResizeHandler(core);
  core.oThemeCheck = new ThemeCheck(core);
}

function createConfiguredAreas(core: Core): void {
  const configuration = core.getConfiguration();
  for (const id of configuration.areas ?? []) core.createUIArea(id);
  // Cleared once used, as is `onInit` below, so the configuration does not keep asking for areas
  // that exist.
  configuration.areas = undefined;
}

function runInitHook(core: Core): void {
  const configuration = core.getConfiguration();
  // A function is called directly; a string is run as global code, so it sees global names but
  // nothing of this module.
  if (typeof configuration.onInit === "function") configuration.onInit();
  else if (configuration.onInit) globalEval(configuration.onInit);
  configuration.onInit = undefined;
}

function startApplication(core: Core): void {
  const rootComponent = core.getConfiguration().getRootComponent();
  const application = core.getConfiguration().getApplication();
  // A root component takes precedence: when both are configured, the application class is not
  // started.
  if (rootComponent) startRootComponent(core, rootComponent);
  else if (application) startApplicationClass(core, application);
}

function startRootComponent(core: Core, name: string): void {
  note(`Loading Root Component: ${name}`);
  const component = core.createComponent({ name });
  core.oRootComponent = component;

  const node = document.getElementById(core.getConfiguration()["xx-rootComponentNode"] ?? "");
  // The component has been created and stored by now, even if it ends here without a container.
  // Only a UI component with an existing node is placed in the page.
  if (!node || !isA(component, "qel.ui.core.UIComponent")) return;
  note(`Creating ComponentContainer for Root Component: ${name}`);
  const ComponentContainer = load("qel/ui/core/ComponentContainer");
  new ComponentContainer({ component, propagateModel: true }).placeAt(node);
}

function startApplicationClass(core: Core, className: string): void {
  log.warning(
    "The configuration 'application' is deprecated. Please use the configuration 'component' instead! " +
      "Please migrate from qel.ui.app.Application to qel.ui.core.Component.",
    "",
    COMPONENT,
  );
  note(`Loading Application: ${className}`);
  const Application = requireClass<new () => object>(className);
  // `requireClass` returns undefined when the loaded module leaves no function under the name. The
  // error ends the initialisation before init listeners are called and anything is rendered.
  if (!Application) throw new Error(`The module ${className} does not define a class of that name`);
  core.oApplication = new Application();
}

function giveBodyItsRole(core: Core): void {
  const configuration = core.getConfiguration();
  const isWanted = configuration.getAccessibility() && configuration.getAutoAriaBodyRole();
  // A role that the page has set on its body is kept.
  if (isWanted && !document.body.hasAttribute("role")) document.body.setAttribute("role", "application");
}

function callInitListeners(core: Core): void {
  const listeners = core.aInitListeners ?? [];
  // The list is detached before the first call, so `aInitListeners` is already undefined while the
  // listeners run.
  core.aInitListeners = undefined;
  if (listeners.length > 0) note("Fire Loaded Event");
  for (const listener of listeners) listener();
}
