/*
 * Runs the control tree's page in the diagnostics window, with the tree on one side and the
 * selected element's details on the other. Nothing is read directly from the application: the page
 * sends requests as events, and showTree and showDetails are called when answers arrive. The
 * selected id ties them together, since it goes out with each request about an element and decides
 * whether an answer is still wanted. The last details are kept, so switching tabs draws them again
 * without a new request.
 */
import { button, type Content, fill, onClick, tag, toolbar } from "../../markup";
import type Support from "../../Support";
import type { BindingInfos } from "./bindingRecords";
import { bindingView, type DetailActions, propertyView } from "./detailViews";
import type { ClassRecord } from "./propertyRecords";
import { type Tree, TreeView } from "./treeView";

export interface Details {
  id: string;
  classes: ClassRecord[];
  bindingInfos: BindingInfos;
  /** Why the last change was refused. */
  error?: string;
}

const ID = "qelUiSupportControlTree";
const HINT = "Select an element in the tree, or press one in the application while holding Shift+Alt+Ctrl.";

/** The diagnostics window's side of the control tree: the tree, and beside it the selected element. */
export class TreePage {
  private readonly _oTree = new TreeView((id) => this._selectAndHighlight(id));
  private readonly _oContent = tag("div", { id: "qelUiSupportControlPropertiesArea" }, tag("p", {}, HINT));
  private readonly _oPropertiesTab = this._tab("qelUiSupportControlTabProperties", "Properties");
  private readonly _oBindingsTab = this._tab("qelUiSupportControlTabBindingInfos", "Binding Infos");
  private _sSelectedId?: string;
  private _oDetails?: Details;

  constructor(
    private readonly _oStub: Support,
    area: HTMLElement,
  ) {
    const tabs = tag("div", { id: "qelUiSupportControlTabs" }, this._oPropertiesTab, this._oBindingsTab);
    // No details exist yet, so this only marks the tab as pressed and leaves the hint in place.
    this._switchTo(this._oPropertiesTab);
    fill(
      area,
      toolbar(onClick(button(`${ID}-refresh`, "Refresh"), () => this.refresh(this._sSelectedId))),
      tag("div", { class: "qelUiSupportColumns" }, this._oTree.node, tag("div", {}, tabs, this._oContent)),
    );
  }

  /** Fetches the tree anew, and selects an element in it. */
  refresh(id: string | undefined): void {
    // The selection has to change before the request, because showDetails compares the answer with
    // it.
    this._sSelectedId = id;
    this._oStub.sendEvent(`${ID}RequestTree`);
    if (id) this._ask("RequestDetails");
  }

  showTree(tree: Tree): void {
    this._oTree.show(tree);
    // Showing a new tree does not bring the selection along, so it is marked again.
    if (this._sSelectedId) this._oTree.mark(this._sSelectedId);
  }

  showDetails(details: Details): void {
    // Answers can be overtaken by a new choice. If A and then B is selected, the details of A are
    // dropped when they come in.
    if (details.id !== this._sSelectedId) return;
    this._oDetails = details;
    this._drawKeepingFocus();
  }

  private _ask(name: string, more?: object): void {
    this._oStub.sendEvent(ID + name, { id: this._sSelectedId, ...more });
  }

  private _selectAndHighlight(id: string): void {
    this._sSelectedId = id;
    this._oTree.mark(id);
    this._ask("RequestDetails");
    // With sendInfo false the selector does not report the element back, which would start a full
    // refresh.
    this._oStub.sendEvent("qelUiSupportSelectorHighlight", { id, sendInfo: false });
  }

  private _tab(id: string, text: string): HTMLElement {
    return onClick(button(id, text), (tab) => this._switchTo(tab));
  }

  private _switchTo(chosen: HTMLElement): void {
    // The pressed state is the only record of which tab is open. It must be set before drawing,
    // because _detailView reads it.
    for (const tab of [this._oPropertiesTab, this._oBindingsTab]) tab.ariaPressed = String(tab === chosen);
    this._drawKeepingFocus();
  }

  /** Draws the details and keeps the focus, which is in the next field by the time a change is answered. */
  private _drawKeepingFocus(): void {
    if (!this._oDetails) return;
    // The fields are queried anew at each call, as filling the area replaces them.
    const fields = () => [...this._oContent.querySelectorAll<HTMLElement>("input, select, a")];
    const focused = fields().findIndex((field) => field === document.activeElement);
    fill(this._oContent, this._detailView(this._oDetails));
    // The focus is restored by position: if the third field had it, the third new field gets it.
    // If no field had the focus, the index is -1 and nothing is focused.
    fields()[focused]?.focus();
  }

  private _detailView({ classes, bindingInfos, error }: Details): Content {
    if (classes.length === 0) return tag("p", {}, "There is no element with this id.");
    // The first record belongs to the element's own class. That is the class under which the
    // application looks up the breakpoints for its answer.
    const actions = this._actions(classes[0].control);
    return [
      error && tag("p", { class: "qelUiSupportInvalid", role: "alert" }, error),
      this._oBindingsTab.ariaPressed === "true" ? bindingView(bindingInfos, actions) : propertyView(classes, actions),
    ];
  }

  private _actions(className: string): DetailActions {
    return {
      change: (name, text) => this._ask("ChangeSetting", { name, text }),
      refreshBinding: (name) => this._ask("RefreshBinding", { name }),
      select: (id) => this._selectAndHighlight(id),
      setBreakpoint: (name, active) => {
        const callback = "qelUiSupportDebuggingReceiveClassMethods";
        const method = { name, type: "proto", active };
        this._oStub.sendEvent("qelUiSupportBreakpointChange", { className, method, callback });
        // The breakpoint change is sent first, then the tree and the details are requested again,
        // as both show breakpoints.
        this.refresh(this._sSelectedId);
      },
    };
  }
}
