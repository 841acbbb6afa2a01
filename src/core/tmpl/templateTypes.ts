import { createDictionary } from "../../base/managed/dictionary";

/** The type of the templates that `EngineTemplate` handles. */
export const DEFAULT_TEMPLATE = "text/x-handlebars-template";

/** The dotted name of the class for each type of template, in the order in which the page is scanned for them. */
export const supportedTypes = createDictionary<string>();

supportedTypes[DEFAULT_TEMPLATE] = "qel.ui.core.tmpl.EngineTemplate";
