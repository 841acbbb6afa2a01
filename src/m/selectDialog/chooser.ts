import type { default as ManagedObject, ListBindingInfo } from "../../base/ManagedObject";
import { OpenState } from "../../core/enums";
import { Lodging } from "../../core/popup/lodging";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import Button from "../button/Button";
import type ListBinding from "../../model/ListBinding";
import BusyIndicator from "../busyIndicator/BusyIndicator";
import Dialog from "../dialog/Dialog";
import { ListMode } from "../enums";
import {
  createSelectionWriter,
  hasBoundSelection,
  hideBoundSelection,
  showBoundSelection,
} from "../list/boundSelection";
import type ListItemBase from "../list/items/ListItemBase";
import type ListBase from "../list/ListBase";
import { findItem } from "../list/swipe";
import { isPressedOn } from "../shared/editing";
import { offerItems } from "../shared/standIns";
import SearchField from "../searchField/SearchField";
import { libraryText } from "../shared/texts";
import Label from "../text/Label";
import Toolbar from "../toolbar/Toolbar";
import type SelectDialog from "./SelectDialog";
import type TableSelectDialog from "./TableSelectDialog";

export type ChooserOwner = SelectDialog | TableSelectDialog;

export interface ChooserClasses {
  dialog: string;
  busyIndicator: string;
  hiddenList: string;
}

/** A fixed height keeps the search field in its place while the results come and go. */
const DEFAULT_HEIGHT = "24rem";
/** An update that is quicker than this shows no busy indicator. */
const BUSY_DELAY_MS = 150;

/** Implements both select dialogs: a dialog with a search field above a list or table. */
export class Chooser {
  readonly oDialog: Dialog;
  private readonly _oSearchField: SearchField;
  private readonly _oCounter = new Label();
  private readonly _oBusyIndicator = new BusyIndicator({ visible: false });
  private readonly _oLodging = new Lodging();

  /** Brings back the selection that the dialog was opened with. */
  private _fnRestoreSelection?: () => void;
  /** Each takes back one of the user's changes to a bound selection, also where a search has hidden the entry. */
  private _aUndoSteps: (() => unknown)[] = [];
  private _bConfirmed = false;
  private _iBusyTimer?: TimerId;

  constructor(
    private readonly _oOwner: ChooserOwner,
    readonly oList: ListBase,
    private readonly _oClasses: ChooserClasses,
  ) {
    this._oSearchField = new SearchField(`${_oOwner.getId()}-searchField`, {
      width: "100%",
      liveChange: () => this._reportSearch("liveChange"),
      search: () => this._reportSearch("search"),
    });
    this.oDialog = this._createDialog();
    offerItems(oList, this.oDialog);
    this._prepareList();
  }

  private _createDialog(): Dialog {
    const button = (part: string, textKey: string, press: () => unknown) =>
      new Button(`${this._oOwner.getId()}-${part}`, { press }).setText(libraryText(textKey));

    return new Dialog(`${this._oOwner.getId()}-dialog`, {
      stretch: Device.system.phone,
      horizontalScrolling: false,
      subHeader: new Toolbar({ content: this._oSearchField }),
      content: [this.oList, this._oBusyIndicator.addStyleClass(this._oClasses.busyIndicator)],
      beginButton: button("ok", "MSGBOX_OK", () => this._confirm()),
      endButton: button("cancel", "MSGBOX_CANCEL", () => this.oDialog.close()),
      initialFocus: this._oSearchField,
      // A tap on the fading dialog would change the answer that the user has given.
      beforeClose: () => this.oList.$().prop("inert", true),
      afterClose: () => this._finish(),
    }).addStyleClass(this._oClasses.dialog);
  }

  /**
   * Sets the list up. It is MultiSelect until the first opening, so that selected items may be given before
   * `multiSelect`.
   */
  private _prepareList(): void {
    this.oList.applySettings({
      mode: ListMode.MultiSelect,
      includeItemInSelection: true,
      modeAnimationOn: false,
      growing: true,
      growingScrollToLoad: true,
      enableBusyIndicator: false,
      infoToolbar: new Toolbar({ content: this._oCounter }),
      ariaLabelledBy: this.oDialog._getAnyHeader(),
    });
    this.oList
      .attachSelectionChange((event) => this._onSelectionChange(event.getParameter("listItems")))
      .attachUpdateStarted((event) => this._onUpdateStarted(event.getParameter("reason")))
      .attachUpdateFinished(() => this._onUpdateFinished());

    const onKey = (event: ControlEvent) => isPressedOn(event.srcControl, event) && this._confirmAgain(event.srcControl);
    const ontap = (event: ControlEvent) =>
      this.oList._eventHandledByControl || this._confirmAgain(findItem(this.oList, event.srcControl));
    this.oList.addDelegate({ ontap, onqelenter: onKey, onqelspace: onKey });
  }

  destroy(): void {
    clearDelayedCall(this._iBusyTimer);
  }

  /** Hands the owner's settings on to the inner controls. */
  update(): void {
    const owner = this._oOwner;
    this.oList.setNoDataText(owner.getNoDataText()).setGrowingThreshold(owner.getGrowingThreshold() || null);
    if (this.oDialog.isOpen()) this._applyLooks();
  }

  private _applyLooks(): void {
    const owner = this._oOwner;
    const isMultiple = owner.getMultiSelect();
    this.oDialog.setTitle(owner.getTitle()).setContentWidth(owner.getContentWidth());
    this.oDialog.setContentHeight(owner.getContentHeight() || DEFAULT_HEIGHT);
    this.oDialog.setBusyIndicatorDelay(owner.getBusyIndicatorDelay()).setBusy(owner.getBusy());
    this.oDialog.getBeginButton()?.setVisible(isMultiple);
    const mode = isMultiple ? ListMode.MultiSelect : ListMode.SingleSelectMaster;
    if (mode !== this.oList.getMode()) keepingData(this.oList, () => this.oList.setMode(mode));
    this.oList.getInfoToolbar()?.setVisible(isMultiple);
    this._updateCounter();
  }

  // Opening and closing

  open(searchValue: string): void {
    if (this.oDialog.isOpen()) return;
    this._oLodging.moveIn(this._oOwner);
    this._bConfirmed = false;
    this._aUndoSteps = [];
    this._applyLooks();
    this._fnRestoreSelection = saveSelection(this.oList);

    // The list still shows what was found for the former text.
    if (searchValue !== this._oSearchField.getValue()) {
      this._oSearchField.setValue(searchValue);
      this._reportSearch("liveChange");
      this._reportSearch("search");
    }
    this.oDialog.open();
  }

  private _onSelectionChange(items: ListItemBase[]): void {
    if (!this._oOwner.getMultiSelect()) return this._confirm();
    for (const item of items) {
      const [write, wasSelected] = [createSelectionWriter(this.oList, item), !item.getSelected()];
      if (write) this._aUndoSteps.unshift(() => write(wasSelected));
    }
    this._updateCounter();
  }

  /** Closes the dialog with the selection, unless it is closing already and so has its answer. */
  private _confirm(): void {
    if (this.oDialog.oPopup?.getOpenState() === OpenState.CLOSING) return;
    this._bConfirmed = true;
    this.oDialog.close();
  }

  /**
   * Confirms a single choice when the user presses the item that is selected already, which fires no `selectionChange`.
   */
  private _confirmAgain(pressed: ManagedObject | undefined): void {
    if (!this._oOwner.getMultiSelect() && pressed === this.oList.getSelectedItem()) this._confirm();
  }

  /**
   * Fires `confirm` or `cancel`. Runs once the dialog has gone, so that a listener is free to open it again or destroy
   * it.
   */
  private _finish(): void {
    const { _oOwner: owner, oList: list } = this;
    this._oLodging.moveOut();
    list.$().prop("inert", false);

    if (this._bConfirmed) {
      const selectedItems = list.getSelectedItems();
      const selectedContexts = list.getSelectedContexts(true);
      owner.fireEvent("confirm", { selectedItem: selectedItems.at(0) ?? null, selectedItems, selectedContexts });
    } else {
      if (owner.getRememberSelections()) this._fnRestoreSelection?.();
      for (const undo of this._aUndoSteps) undo();
      showBoundSelection(list);
      owner.fireCancel();
    }
    if (owner.bIsDestroyed || owner.getRememberSelections()) return;
    keepingData(list, () => list.removeSelections(true));
    this._updateCounter();
  }

  // Searching and loading

  private _reportSearch(eventName: "liveChange" | "search"): void {
    this._oOwner.fireEvent(eventName, {
      value: this._oSearchField.getValue(),
      itemsBinding: this.oList.getBinding("items"),
    });
  }

  /**
   * Shows the busy indicator if the update takes long. A further page has an indicator of its own, and rows that are read again
   * stay in sight, since somebody may be about to press one.
   */
  private _onUpdateStarted(reason: string): void {
    clearDelayedCall(this._iBusyTimer);
    const keepsRows = reason === "Growing" || (reason === "Refresh" && this.oList.getItems().length > 0);
    if (!keepsRows) this._iBusyTimer = delayedCall(BUSY_DELAY_MS, this, () => this._showBusy(true));
  }

  private _onUpdateFinished(): void {
    // The next update may have begun before the end of this one is reported.
    if (this.oList._oGrowingDelegate?._bLoading) return;
    clearDelayedCall(this._iBusyTimer);
    this._showBusy(false);
    this._updateCounter();
  }

  private _showBusy(busy: boolean): void {
    this.oList.toggleStyleClass(this._oClasses.hiddenList, busy);
    this._oBusyIndicator.setVisible(busy);
  }

  /** Shows the number of selected entries, including those that a search has hidden. */
  private _updateCounter(): void {
    const list = this.oList;
    const { length } = list.isBound("items") ? list.getSelectedContextPaths() : list.getSelectedItems();
    this._oCounter.setText(libraryText("TABLESELECTDIALOG_SELECTEDITEMS", [length]));
  }
}

/** Runs a change of the list's selection without writing it to a bound `selected`. */
function keepingData(list: ListBase, change: () => void): void {
  hideBoundSelection(list);
  change();
  showBoundSelection(list);
}

/** Returns a function that restores the present selection. Bound items are noted by entry, since a search replaces them. */
function saveSelection(list: ListBase): () => void {
  const items = new Set(list.getSelectedItems());
  const paths = list.getSelectedContextPaths();
  const findEntries = list.getBinding<ListBinding>("items")?._holdEntries();
  return () => {
    const { binding, model } = list.getBindingInfo<ListBindingInfo>("items") ?? {};
    const findPath = binding && findEntries?.(binding);
    const present = new Set(findPath ? paths.flatMap((path) => findPath(path) ?? []) : paths);
    const wasSelected = (item: ListItemBase) =>
      binding ? present.has(item.getBindingContextPath(model) ?? "") : items.has(item);
    const unbound = list.getItems().filter((item) => !hasBoundSelection(item));
    for (const item of unbound) item.setSelected(wasSelected(item));
    list.setSelectedContextPaths([...present]);
  };
}
