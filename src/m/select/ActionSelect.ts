import { declareClass, published } from "../../base/classes";
import { destroyWith } from "../../base/managed/destroy";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import { getCore } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import type Button from "../button/Button";
import { pickerOf } from "../shared/picker";
import Select from "./Select";

/** A select whose picker has buttons below the items. */
@published
export default class ActionSelect extends declareClass(Select, "qel.m.ActionSelect", {
  library: "qel.m",
  associations: {
    /** The buttons below the items. They move into the picker when it opens, and pressing one does not close it. */
    buttons: { type: "qel.m.Button", multiple: true, singularName: "button" },
  },
}) {
  override init(): void {
    super.init();
    this.getList()?.addEventDelegate({ onfocusin: () => this.onfocusinList() });
  }

  /** Takes the buttons out of the picker, since they are not the select's to destroy. */
  override exit(): void {
    for (const id of this.getButtons()) pickerOf(this)?.removeContent(id);
    super.exit();
  }

  /** Returns the buttons, leaving out the ids that name no control. */
  private _resolveButtons(): Button[] {
    return this.getButtons().flatMap((id) => getCore().byId<Button>(id) ?? []);
  }

  override hasContent(): boolean {
    return super.hasContent() || this.getButtons().length > 0;
  }

  override addContent(): void {
    for (const button of this._resolveButtons()) {
      // A dependent leaves its owner here, and still has to end with it.
      const owner = button.sParentAggregationName === "dependents" && button.getParent();
      if (owner) destroyWith(owner, [button]);
      this.getPicker()?.addContent(button);
    }
  }

  override onAfterRenderingPicker(): void {
    super.onAfterRenderingPicker();
    this.getPicker()?.addStyleClass("qelMActionSelectPicker");
  }

  /** Takes a button out of the picker, without destroying it. */
  override removeButton(which: Button | string | number): string | null {
    const button = typeof which === "number" ? this.getButtons()[which] : which;
    this.getPicker()?.removeContent(button);
    return super.removeButton(which);
  }

  override removeAllButtons(): string[] {
    for (const id of this.getButtons()) this.getPicker()?.removeContent(id);
    return super.removeAllButtons();
  }

  onqeltabnext(event: ControlEvent): void {
    this._tabTo(this._resolveButtons().at(0), event);
  }

  onqeltabprevious(event: ControlEvent): void {
    this._tabTo(this._resolveButtons().at(-1), event);
  }

  private _tabTo(button: Button | undefined, event: ControlEvent): void {
    if (event.isMarked() || !this.getEnabled()) return;
    event.setMarked();
    if (!button || !this.isOpen()) return;
    button.focus();
    event.preventDefault();
  }

  /** Takes the focus back from the picker, unless it is on one of the buttons. */
  override onqelfocusleave(event: FocusLeaveEvent): void {
    if (!this.getButtons().includes(event.relatedControlId ?? "")) super.onqelfocusleave(event);
  }

  /** Moves the focus from an item of the list back to the select. */
  onfocusinList(): void {
    if (document.activeElement !== this.getList()?.getDomRef()) this.focus();
  }
}
