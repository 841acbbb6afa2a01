import "../core/library";
import { namespace } from "../core/runtime/lazyStubs";
import { VERSION } from "../core/runtime/version";
import { getCore } from "../kit/core";
import * as enums from "./enums";
import { controls, elements } from "./libraryClasses";
import "./shared/contentRenderer";
import { standInHelper } from "./shared/fileUploaderHelper";

getCore().initLibrary({
  name: "qel.ui.unified",
  version: VERSION,
  dependencies: ["qel.ui.core"],
  types: Object.keys(enums).map((name) => `qel.ui.unified.${name}`),
  interfaces: [],
  controls,
  elements,
});

const library = Object.assign(namespace("qel.ui.unified"), {
  /** How many shell overlays are open. A shell keeps its header in view while there is one. */
  _iNumberOfOpenedShellOverlays: 0,
});
library.FileUploaderHelper ??= standInHelper;
library.calendar ??= {};

export default library;
