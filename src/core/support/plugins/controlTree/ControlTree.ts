/*
 * Connects the control tree in the diagnostics window with the elements of the running
 * application. On the application's side it answers events by collecting records about the tree or
 * about one element, and it applies changes and refreshes before it describes the element again.
 * On the tool's side it creates a TreePage and hands the received records to it. Elements stay on
 * the application's side: the events carry ids, names, texts and plain records, and an id is
 * looked up anew for each request.
 */
import { declareClass, published } from "../../../../base/classes";
import type Event from "../../../../base/Event";
import DataType from "../../../../base/DataType";
import { callMethod } from "../../../../base/managed/members";
import { getCore } from "../../../../kit/core";
import type Binding from "../../../../model/Binding";
import type Core from "../../../Core";
import type Element from "../../../Element";
import Plugin from "../../Plugin";
import type Support from "../../Support";
import { countBreakpoints, listMethods } from "../debugging/breakpoints";
import { type BindingInfos, describeBindings, describeModel, type ModelRecord, partBindings } from "./bindingRecords";
import { describeTree, type ElementRecord, UI_AREA } from "./elementRecords";
import { type ClassRecord, describeClasses, type MethodList } from "./propertyRecords";
import { type Details, TreePage } from "./treePage";
import type { Tree } from "./treeView";

const ID = "qelUiSupportControlTree";

/** Sets a property, or the simple value of an aggregation, from a text. Throws when the value is refused. */
function changeSetting(element: Element, name: string, text: string): void {
  const info = element.getMetadata().getPropertyLikeSetting(name);
  if (!info) return;
  // An aggregation is parsed by its first alternative type, and a setting without one by its
  // declared type. An aggregation with altTypes ["string"] thus takes the text as a string,
  // whatever element type it declares.
  const type = DataType.getType(("altTypes" in info && info.altTypes?.[0]) || info.type);
  // An enumeration is a plain object here, so the member whose text equals the input is taken. A
  // text that matches no member, such as that of the blank choice, gives undefined.
  const value =
    type instanceof DataType
      ? type.parseValue(text)
      : Object.values(type ?? {}).find((member) => String(member) === text);
  // The change goes through the element's own mutator and not straight into its stored values, so
  // whatever that mutator does on a change happens here too.
  callMethod(element, info._sMutator, value);
}

/** Shows the application's elements with their properties, which can be edited, and their bindings. */
@published
export default class ControlTree extends declareClass(Plugin, "qel.ui.core.support.plugins.ControlTree") {
  oCore: Core = getCore();
  private _oPage?: TreePage;

  constructor(stub: Support) {
    super(ID, "Control Tree", stub);
    // These ids are written in full because the last one has another plugin's prefix. It reports
    // an element that was pressed in the application.
    if (this.isToolPlugin()) this._aEventIds = [`${ID}Tree`, `${ID}Details`, "qelUiSupportSelectorSelect"];
    else this._listenFor("RequestTree", "RequestDetails", "ChangeSetting", "RefreshBinding");
  }

  override init(stub: Support): void {
    super.init(stub);
    if (this.isToolPlugin()) this._oPage = new TreePage(stub, this.$()[0]);
    else this.onqelUiSupportControlTreeRequestTree();
  }

  /** Describes the application's elements, with one record per UI area. */
  getControlTree(): ElementRecord[] {
    return describeTree(this.oCore);
  }

  /** Describes an element's properties, class by class. `methods` tells which accessors have a breakpoint. */
  getControlProperties(id: string, methods: MethodList = []): ClassRecord[] {
    const element = this.oCore.byId(id);
    if (element) return describeClasses(element, methods);
    // A UI area is no element, yet it gets one record without settings. TreePage takes an empty
    // list to mean that the id is unknown, so the record keeps the two cases apart.
    return this.oCore.getUIArea(id) ? [{ control: UI_AREA, properties: [], aggregations: [] }] : [];
  }

  getControlBindingInfos(id: string): BindingInfos {
    const element = this.oCore.byId(id);
    if (!element) return { bindings: [], contexts: [] };
    return describeBindings(element, (binding) => this.getBindingModelInfo(binding, element));
  }

  /** Tells under which name the element knows a binding's model, and who has set that model. */
  getBindingModelInfo(binding: Binding, element: Element): ModelRecord {
    return describeModel(this.oCore, binding, element);
  }

  refreshBinding(id: string, name: string): void {
    // A composite binding is refreshed part by part. An unknown id or name gives an empty list,
    // and nothing happens.
    for (const binding of partBindings(this.oCore.byId(id)?.getBinding(name))) binding.refresh();
  }

  onqelUiSupportControlTreeRequestTree(): void {
    this._oStub.sendEvent(`${ID}Tree`, { tree: this.getControlTree(), breakpointCounts: countBreakpoints() });
  }

  onqelUiSupportControlTreeRequestDetails(event: Event<{ id: string }>): void {
    this._sendDetails(event.getParameter("id"));
  }

  onqelUiSupportControlTreeChangeSetting(event: Event<{ id: string; name: string; text: string }>): void {
    const { id, name, text } = event.getParameters();
    const element = this.oCore.byId(id);
    let refusal: string | undefined;
    // A refused value must not end the handler. The error travels as text with the details, which
    // are sent after success and failure alike, so that the editor shows the value the element
    // really has.
    try {
      if (element) changeSetting(element, name, text);
    } catch (error) {
      refusal = String(error);
    }
    this._sendDetails(id, refusal);
  }

  onqelUiSupportControlTreeRefreshBinding(event: Event<{ id: string; name: string }>): void {
    const { id, name } = event.getParameters();
    this.refreshBinding(id, name);
    this._sendDetails(id);
  }

  onqelUiSupportControlTreeTree(event: Event<Tree>): void {
    this._oPage?.showTree(event.getParameters());
  }

  onqelUiSupportControlTreeDetails(event: Event<Details>): void {
    this._oPage?.showDetails(event.getParameters());
  }

  onqelUiSupportSelectorSelect(event: Event<{ id: string }>): void {
    // The whole tree is fetched again, so an element that was created after the last fetch can be
    // marked as well.
    this._oPage?.refresh(event.getParameter("id"));
  }

  private _sendDetails(id: string, error?: string): void {
    // A UI area or an unknown id has no class name here, and so no methods are listed for it.
    const className = this.oCore.byId(id)?.getMetadata().getName();
    const classes = this.getControlProperties(id, className ? listMethods(className) : []);
    const details: Details = { id, classes, bindingInfos: this.getControlBindingInfos(id), error };
    this._oStub.sendEvent(`${ID}Details`, details);
  }
}
