import { typed } from "../../base/classes";
import { forwardAggregations } from "../../base/managed/forwarding";
import Control from "../../core/Control";
import type Context from "../../model/Context";
import type ListBinding from "../../model/ListBinding";
import type ListItemBase from "../list/items/ListItemBase";
import { forwardStyleClasses } from "../shared/popupFacade";
import type { Chooser, ChooserOwner } from "./chooser";

export const CHOOSING_PROPERTIES = {
  title: { type: "string", group: "Appearance" },
  noDataText: { type: "string", group: "Appearance" },
  /** Whether the user ticks any number of items and confirms with OK. Otherwise the first choice closes the dialog. */
  multiSelect: { type: "boolean", group: "Behavior", defaultValue: false },
  /** How many bound items are loaded at a time; 20 by default. */
  growingThreshold: { type: "int", group: "Misc" },
  contentWidth: { type: "qel.ui.core.CSSSize", group: "Dimension" },
  /** Whether the dialog opens with the selection that was confirmed last. */
  rememberSelections: { type: "boolean", group: "Behavior", defaultValue: false },
  contentHeight: { type: "qel.ui.core.CSSSize", group: "Dimension" },
};

const SEARCH = {
  value: { type: "string" },
  itemsBinding: { type: typed<ListBinding | undefined>("object") },
};

export const CHOOSING_EVENTS = {
  /** The dialog has closed with a choice. Only `selectedContexts` includes entries that a search has hidden. */
  confirm: {
    parameters: {
      selectedItem: { type: typed<ListItemBase | null>("qel.m.ListItemBase") },
      selectedItems: { type: typed<ListItemBase[]>("qel.m.ListItemBase[]") },
      selectedContexts: { type: typed<Context[]>("object[]") },
    },
  },
  /** The user has started a search. Filtering `itemsBinding` is up to the application. */
  search: { parameters: SEARCH },
  /** The search text has changed. */
  liveChange: { parameters: SEARCH },
  /** The dialog has closed without a choice. */
  cancel: {},
};

export interface ChoosingMethods {
  /** Holds the inner dialog and its list. The control's `init` creates it. */
  _oChooser: Chooser;
  /** Opens the dialog with that text in the search field. A text other than the last fires `liveChange` and `search`. */
  open(searchValue?: string): this;
  /** Closes the dialog, which counts as a cancellation. */
  close(): this;
  isOpen(): boolean;
}

const methods: ThisType<ChooserOwner> = {
  open(searchValue = "") {
    this._oChooser.open(searchValue);
    return this;
  },

  close() {
    this._oChooser.oDialog.close();
    return this;
  },

  isOpen() {
    return this._oChooser.oDialog.isOpen();
  },

  exit() {
    this._oChooser.destroy();
  },

  /** Does nothing, since the control has no markup of its own. */
  invalidate() {},

  setProperty(name: string, value: unknown, suppressInvalidate?: boolean) {
    Control.prototype.setProperty.call(this, name, value, suppressInvalidate);
    this._oChooser.update();
    return this;
  },
};

/** Adds the select dialogs' shared methods to a class, and forwards the named aggregations to the chooser's list. */
export function addChoosing(prototype: ChooserOwner, aggregations: string[]): void {
  Object.assign(prototype, methods);
  forwardStyleClasses(prototype, (owner) => owner._oChooser.oDialog);
  forwardAggregations(prototype, aggregations, (owner, name) => [owner._oChooser.oList, name]);
}
