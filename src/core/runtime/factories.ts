import { load } from "../../kit/load";
import { lazyRequire } from "./lazyStubs";

const CLASS_METHODS = "new extend getMetadata";

/** The functions of `qel.ui`, by the module that defines them. */
const FACTORIES = {
  "qel.ui.core.Component": "component",
  "qel.ui.core.ExtensionPoint": "extensionpoint",
  "qel.ui.core.Fragment": "fragment xmlfragment htmlfragment jsfragment",
  "qel.ui.core.mvc.Controller": "controller",
  "qel.ui.core.mvc.HTMLView": "htmlview",
  "qel.ui.core.mvc.JSONView": "jsonview",
  "qel.ui.core.mvc.JSView": "jsview",
  "qel.ui.core.mvc.TemplateView": "templateview",
  "qel.ui.core.mvc.View": "view",
  "qel.ui.core.mvc.XMLView": "xmlview",
  "qel.ui.core.tmpl.Template": "template",
};

/** The data types, by their namespace below `qel.ui.model`. A binding string names one without any script to load it. */
const DATA_TYPES = {
  type: "Boolean Currency Date DateTime FileSize Float String Time",
  "odata.type": "Boolean Byte DateTime DateTimeOffset Decimal Double Guid Int16 Int32 Int64 SByte Single String Time",
};

/** Lets an application use components, views, controllers, fragments and theme parameters without loading their modules first. */
export function announceFactories(): void {
  for (const [moduleName, factories] of Object.entries(FACTORIES)) lazyRequire("qel.ui", factories, moduleName);
  lazyRequire("qel.ui.component", "load", "qel.ui.core.Component");

  lazyRequire("qel.ui.core.Component", `${CLASS_METHODS} getOwnerIdFor getOwnerComponentFor`);
  lazyRequire("qel.ui.core.UIComponent", `${CLASS_METHODS} getRouterFor`);
  lazyRequire("qel.ui.core.Fragment", `${CLASS_METHODS} byId createId`);
  lazyRequire("qel.ui.core.mvc.Controller", CLASS_METHODS);
  lazyRequire("qel.ui.core.theming.Parameters", "get reset _addLibraryTheme _setOrLoadParameters _getThemeImage");
}

/**
 * Lets an application bind to plain data, and use or write types, without loading their modules first. The JSON model
 * travels in the bootstrap script and brings filters, sorters and the enumerations with it.
 */
export function announceModels(): void {
  load("qel/ui/model/json/JSONModel");
  lazyRequire("qel.ui.base.ExpressionParser", "parse");
  for (const name of ["TreeBinding", "ClientTreeBinding", "json.JSONTreeBinding"]) {
    lazyRequire(`qel.ui.model.${name}`, CLASS_METHODS);
  }
  for (const name of ["SimpleType", "CompositeType", "FormatException", "ParseException", "ValidateException"]) {
    lazyRequire(`qel.ui.model.${name}`, name.endsWith("Type") ? CLASS_METHODS : "new");
  }
  for (const [folder, names] of Object.entries(DATA_TYPES)) {
    for (const name of names.split(" ")) lazyRequire(`qel.ui.model.${folder}.${name}`, CLASS_METHODS);
  }
}
