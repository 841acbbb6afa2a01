/*
 * Registers the layout library with the core as soon as it is imported, and exports its namespace
 * object. The imports without names run for their side effects.
 */
import "../core/library";
import { namespace } from "../core/runtime/lazyStubs";
import { VERSION } from "../core/runtime/version";
import { getCore } from "../kit/core";
import "./dataTypes";
import "./enums";
import { standInHelper } from "./form/formHelper";
import { controls, elements } from "./libraryClasses";

getCore().initLibrary({
  name: "qel.ui.layout",
  version: VERSION,
  dependencies: ["qel.ui.core"],
  types: [
    "qel.ui.layout.GridIndent",
    "qel.ui.layout.GridPosition",
    "qel.ui.layout.GridSpan",
    "qel.ui.layout.form.GridElementCells",
    "qel.ui.layout.form.SimpleFormLayout",
  ],
  interfaces: [],
  controls,
  elements,
});

namespace("qel.ui.layout.form").FormHelper ??= standInHelper;

export default namespace("qel.ui.layout");
