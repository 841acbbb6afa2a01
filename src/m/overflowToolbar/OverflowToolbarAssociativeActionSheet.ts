import { declareClass, isA, type Optional, published } from "../../base/classes";
import { withoutWriteBack } from "../../base/managed/valueFlow";
import type Control from "../../core/Control";
import { removeNode } from "../../core/rendering/markup";
import { getCore } from "../../kit/core";
import { domById } from "../../kit/dom";
import ActionSheet from "../actionSheet/ActionSheet";
import type Button from "../button/Button";
import { typeAsAction } from "../button/looks";
import type { ButtonType } from "../enums";
import Popover from "../popover/Popover";

/** How a button looked before it entered the sheet. */
interface ButtonState {
  isInverted: boolean;
  isTransparent: boolean;
  buttonType: ButtonType;
}

const ACCEPTED_CLASSES = ["qel.m.Button", "qel.m.OverflowToolbarButton"];
const SHEET_CLASSES = ["qelMActionSheetButton", "qelMActionSheetButtonNoIcon", "qelMActionSheetCancelButton"];

/** Returns the button with this id, or undefined if it has been destroyed. */
function findButton(id: string | null): Button | undefined {
  const button = id ? getCore().byId(id) : undefined;
  return isA(button, "qel.m.Button") ? button : undefined;
}

/** Sets a button's type for display only, without writing it to a bound model. */
function showType(button: Button, type: ButtonType): void {
  withoutWriteBack(button, "type", () => button.setProperty("type", type, true));
}

/** The sheet of an overflow toolbar. It borrows buttons that stay the toolbar's, and gives them back as they came. */
@published
export default class OverflowToolbarAssociativeActionSheet extends declareClass(
  ActionSheet,
  "qel.m._overflowToolbarHelpers.OverflowToolbarAssociativeActionSheet",
  {
    renderer: "qel.m.ActionSheetRenderer",
    associations: {
      associatedButtons: { type: "qel.m.Button", multiple: true, singularName: "associatedButton" },
    },
  },
) {
  declare private _mButtonStateMap: Record<string, ButtonState | undefined>;

  /**
   * Tells whether a control can move into the sheet. Other subclasses of the button, such as the toggle button, cannot.
   */
  static _acceptsControl(control: Control): control is Button {
    return ACCEPTED_CLASSES.includes(control.getMetadata().getName());
  }

  override init(): void {
    super.init();
    this._mButtonStateMap = {};
  }

  override addAssociatedButton(reference: Optional<Button | string>): this {
    this.addAssociation("associatedButtons", reference, true);
    const button = typeof reference === "string" ? findButton(reference) : reference;
    if (!button) return this;
    this._preProcessActionButton(button);
    button.attachPress(this._buttonSelected, this);
    return this;
  }

  override removeAssociatedButton(reference: Button | string | number): string | null {
    const id = this.removeAssociation("associatedButtons", reference, true);
    this._giveBack(id);
    return id;
  }

  override removeAllAssociatedButtons(): string[] {
    const ids = this.removeAllAssociation("associatedButtons", true);
    for (const id of ids) this._giveBack(id);
    return ids;
  }

  private _giveBack(id: string | null): void {
    const button = findButton(id);
    if (button) this._postProcessActionButton(button.detachPress(this._buttonSelected, this));
    else removeNode(domById(id));
  }

  override _getFields(): Control[] {
    const borrowed = this.getAssociatedButtons().map((id) => getCore().byId(id) as Control | undefined);
    return borrowed.filter((control) => control && !isA(control, "qel.m.Button")) as Control[];
  }

  /**
   * Returns the sheet's own and borrowed buttons. Above the toolbar the borrowed ones are reversed, so that the first
   * is nearest to it.
   */
  override _getAllButtons(): Button[] {
    const borrowed = this.getAssociatedButtons().flatMap((id) => findButton(id) ?? []);
    if (this.getPlacement() === "Top") borrowed.reverse();
    return [...this.getButtons(), ...borrowed];
  }

  /** Returns a text that identifies the borrowed buttons and their order. */
  _getButtonsIdsHash(): string {
    return this.getAssociatedButtons().join(".");
  }

  override _preProcessActionButton(button: Button): this {
    const buttonType = button.getType();
    this._mButtonStateMap[button.getId()] = {
      isInverted: button.hasStyleClass("qelMBtnInverted"),
      isTransparent: button.hasStyleClass("qelMBtnTransparent"),
      buttonType,
    };

    showType(button, typeAsAction(buttonType));
    button.addStyleClass("qelMBtnInverted");
    if (isA(button, "qel.m.OverflowToolbarButton")) button._bInOverflow = true;
    // The sheet has room to name what an icon alone stands for.
    else button._getText = () => button.getText() || button.getTooltip_AsString() || "";
    return this;
  }

  /** Restores a button's look and removes its node, so that the toolbar can render it under the same id. */
  _postProcessActionButton(button: Button): this {
    const state = this._mButtonStateMap[button.getId()];
    if (state) {
      if (!state.isInverted) button.removeStyleClass("qelMBtnInverted");
      if (!state.isTransparent) button.removeStyleClass("qelMBtnTransparent");
      // A type that the application has set in the meantime stays.
      if (button.getType() === typeAsAction(state.buttonType)) showType(button, state.buttonType);
    }

    for (const name of SHEET_CLASSES) button.removeStyleClass(name);
    removeNode(button.getDomRef());
    delete button._oStandIn;
    if (isA(button, "qel.m.OverflowToolbarButton")) delete button._bInOverflow;
    else Reflect.deleteProperty(button, "_getText");
    return this;
  }

  _closeWithoutAnimation(): void {
    const skippedAnimations = Popover._bIE9;
    Popover._bIE9 = true;
    try {
      this.close();
    } finally {
      Popover._bIE9 = skippedAnimations;
    }
  }
}
