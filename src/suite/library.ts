/*
 * Registers the library with the core under its name. The enums are imported for their effect
 * alone, ahead of the call that lists their type.
 */
import "../core/library";
import { namespace } from "../core/runtime/lazyStubs";
import { VERSION } from "../core/runtime/version";
import { getCore } from "../kit/core";
import "./enums";
import { controls, elements } from "./libraryClasses";

getCore().initLibrary({
  name: "qel.ui.suite",
  version: VERSION,
  dependencies: ["qel.ui.core"],
  types: ["qel.ui.suite.TaskCircleColor"],
  interfaces: [],
  controls,
  elements,
});

export default namespace("qel.ui.suite");
