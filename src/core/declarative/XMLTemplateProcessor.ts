import type ManagedObject from "../../base/ManagedObject";
import { loadResource } from "../../kit/loadResource";
import { getResourceName } from "../../kit/modulePaths";
import type { ParsedContent } from "../mvc/contentLayout";
import "../mvc/View";
import type { ViewSettings } from "../mvc/viewFactory";
import type XMLView from "../mvc/XMLView";
import { parseScalarType } from "./scalars";
import { type Host, XMLReader } from "./xmlReader";

/** The root attributes that are stored on the view, each in the member of that name with a leading underscore. */
const VIEW_MEMBERS = [
  "controllerName",
  "resourceBundleName",
  "resourceBundleUrl",
  "resourceBundleLocale",
  "resourceBundleAlias",
] as const;

/**
 * Reads XML views and fragments. An element's namespace is the package of its class and its attributes are settings;
 * a child is an aggregation of that name or an entry of the default aggregation. XHTML and SVG are passed through.
 */
const XMLTemplateProcessor = {
  /** Loads "my/Name.view.xml", or "my/Name.fragment.xml" for the extension "fragment", and returns its root element. */
  loadTemplate(templateName: string, extension = "view"): Element {
    return loadResource<Document>(getResourceName(templateName, `.${extension}.xml`)).documentElement;
  },

  /** Hands the attributes of a definition's root to the view. A property goes to the settings, unless they have it. */
  parseViewAttributes(root: Element, view: XMLView, settings: ViewSettings): void {
    const controller = view._oContainingView?.oController;
    for (const { name, value } of root.attributes) {
      const member = VIEW_MEMBERS.find((each) => each === name);
      const property = view.getMetadata().getProperty(name);
      if (member) view[`_${member}`] = value;
      else if (name === "class") view.addStyleClass(value);
      else if (property) settings[name] ||= parseScalarType(property.type, value, name, controller);
    }
  },

  /**
   * Creates what the definition declares, and returns it in document order between the pieces of HTML.
   *
   * @param declared receives every object, also those that end up in no aggregation
   */
  parseTemplate(root: Element, host: Host, declared: ManagedObject[] = []): ParsedContent {
    return new XMLReader(host, declared).read(root);
  },
};

export default XMLTemplateProcessor;
