import { declareClass, published } from "../../../base/classes";
import EventProvider from "../../../base/EventProvider";
import type ManagedObject from "../../../base/ManagedObject";
import { prettyPrintXML } from "../../../platform/prettyXml";
import type View from "../../mvc/View";
import type { ControlIdCallback, HandlerNameCallback } from "./delegate/settingsWriter";
import XML from "./delegate/XML";
import { controllerAttribute, serializeContent } from "./viewContent";

const VIEW_PACKAGE = "qel.ui.core.mvc";
const ROOT_TAG = `${VIEW_PACKAGE}:View`;

/** Writes the controls of a live view as the definition of an XML view. */
@published
export default class XMLViewSerializer extends declareClass(
  EventProvider,
  "qel.ui.core.util.serializer.XMLViewSerializer",
) {
  _oView: View;
  _oWindow?: Window | null;
  _sDefaultNamespace?: string | null;
  _fnGetControlId?: ControlIdCallback;
  _fnGetEventHandlerName?: HandlerNameCallback;

  /**
   * @param ownerWindow the window whose framework the view belongs to
   * @param defaultNamespace the package whose controls are written without a prefix
   */
  constructor(
    view: View,
    ownerWindow?: Window | null,
    defaultNamespace?: string | null,
    getControlId?: ControlIdCallback,
    getEventHandlerName?: HandlerNameCallback,
  ) {
    super();
    this._oView = view;
    this._oWindow = ownerWindow;
    this._sDefaultNamespace = defaultNamespace;
    this._fnGetControlId = getControlId;
    this._fnGetEventHandlerName = getEventHandlerName;
  }

  serialize(): string {
    const packages = new Set<string>();
    const delegate = new XML(
      this._sDefaultNamespace,
      this._fnGetControlId,
      this._fnGetEventHandlerName,
      (control, name) => void packages.add(requirePackage(control, name)),
    );
    const content = serializeContent(this._oView, delegate, this._oWindow);

    const declarations = Array.from(packages.add(VIEW_PACKAGE), (name) => this._declare(name)).join("");
    const attributes = controllerAttribute(this._oView, "controllerName") + declarations;
    return prettyPrintXML(`<${ROOT_TAG}${attributes} >${content}</${ROOT_TAG}>`);
  }

  /**
   * Returns a package's namespace declaration. The root element's package keeps its prefix even as the default
   * namespace.
   */
  private _declare(packageName: string): string {
    const withPrefix = ` xmlns:${packageName}="${packageName}"`;
    if (packageName !== this._sDefaultNamespace) return withPrefix;
    return ` xmlns="${packageName}"${packageName === VIEW_PACKAGE ? withPrefix : ""}`;
  }
}

function requirePackage(control: ManagedObject | undefined, packageName: string): string {
  if (packageName) return packageName;
  const className = control?.getMetadata().getName() ?? "?";
  throw new Error(`Controls with empty package are currently not supported by the XML serializer: ${className}`);
}
