/*
 * Registers the core library under its name, with its types, interfaces, controls and elements,
 * then loads the Control module and announces the factories and models. Importers receive the
 * namespace object, which is taken after these steps.
 */
import { getCore } from "../kit/core";
import { load } from "../kit/load";
import * as dataTypes from "./dataTypes";
import * as enums from "./enums";
import { controls, elements } from "./libraryClasses";
import { announceFactories, announceModels } from "./runtime/factories";
import { namespace } from "./runtime/lazyStubs";
import { VERSION } from "./runtime/version";

/**
 * `ViewType` becomes `mvc.ViewType`, so the prefix added below gives `qel.ui.core.mvc.ViewType`.
 */
const typeNames = Object.keys({ ...dataTypes, ...enums }).map((name) => (name === "ViewType" ? "mvc.ViewType" : name));

getCore().initLibrary({
  name: "qel.ui.core",
  version: VERSION,
  types: typeNames.map((name) => `qel.ui.core.${name}`),
  interfaces: ["qel.ui.core.IShrinkable", "qel.ui.core.Label", "qel.ui.core.PopupInterface", "qel.ui.core.Toolbar"],
  controls,
  elements,
});

// Pages add to Element and Control before they make a control.
load("qel/ui/core/Control");
announceFactories();
announceModels();

export default namespace("qel.ui.core");
