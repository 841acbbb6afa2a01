import { declareClass, type Optional, published } from "../../base/classes";
import { FieldText } from "../../base/managed/fieldText";
import { isSetByModel } from "../../base/managed/valueFlow";
import type { FocusInfo } from "../../core/Element";
import { ValueState } from "../../core/enums";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ValueStateSupport from "../../core/ValueStateSupport";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { writeRow } from "./itemMarkup";
import type Message from "../../model/message/Message";
import type Menu from "./Menu";
import MenuItemBase, { type ItemRenderInfo } from "./MenuItemBase";

interface FieldFocusInfo extends FocusInfo {
  selection?: [start: number | null, end: number | null];
}

/** The keys of the menu that mean something else in a text. */
const EDITING_KEYS = new Set<number>([
  KeyCodes.SPACE,
  KeyCodes.ARROW_LEFT,
  KeyCodes.ARROW_RIGHT,
  KeyCodes.HOME,
  KeyCodes.END,
]);

/**
 * A menu entry with an input field, which has the focus while the item is highlighted. `value` follows the typing, and
 * Enter chooses the item.
 */
@published
export default class MenuTextFieldItem extends declareClass(MenuItemBase, "qel.ui.unified.MenuTextFieldItem", {
  library: "qel.ui.unified",
  properties: {
    label: { type: "string", group: "Appearance", defaultValue: null },
    /** An icon URI or the address of an image. */
    icon: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: null },
    value: { type: "string", group: "Misc", defaultValue: null },
    /** An error or a warning marks the field. */
    valueState: { type: "qel.ui.core.ValueState", group: "Appearance", defaultValue: "None" },
  },
}) {
  private _oText!: FieldText;

  override init(): void {
    this._oText = new FieldText(this, ["value"]);
  }

  override exit(): void {
    this._oText.close();
  }

  override render(rm: RenderWriter, item: MenuTextFieldItem, menu: Menu, info: ItemRenderInfo): void {
    const id = item.getId();
    writeRow(rm, { item, menu, info, labelParts: ["lbl"], className: "qelUiMnuTfItm" }, () => {
      rm.write(`<div id="${id}-txt" class="qelUiMnuItmTxt">`);
      rm.write(`<label id="${id}-lbl" for="${id}-tf" class="qelUiMnuTfItemLbl">`).writeEscaped(item.getLabel());
      rm.write('</label><div class="qelUiMnuTfItmStretch"></div><div class="qelUiMnuTfItemWrppr">');
      writeField(rm, item, item._oText.shown ?? item.getValue(), menu.checkEnabled(item));
      rm.write("</div></div>");
    });
  }

  /** Sets the value and shows it without a rendering, so that the caret stays. */
  override setValue(value: Optional<string>): this {
    const isTyped = this._oText.isTyped() && isSetByModel(this, "value");
    if (!isTyped) this._oText.close();
    this.setProperty("value", value, true);
    this._oText.stored = this.getValue();
    const field = this.getFocusDomRef();
    if (!isTyped && field && field.value !== this.getValue()) field.value = this.getValue();
    return this;
  }

  /** Shows the first of the model's messages as the value state. */
  override updateMessages(_property: string, messages: Message[]): void {
    this.setValueState(Object.values(ValueState).find((state) => state === messages.at(0)?.type));
  }

  override hover(hovered: boolean, menu: Menu): void {
    super.hover(hovered, menu);
    if (hovered && menu.checkEnabled(this)) this.focus();
  }

  override getFocusDomRef(): HTMLInputElement | null {
    return this.getDomRef<HTMLInputElement>("tf");
  }

  override getFocusInfo(): FieldFocusInfo {
    const field = this.getFocusDomRef();
    return { id: this.getId(), ...(field && { selection: [field.selectionStart, field.selectionEnd] }) };
  }

  override applyFocusInfo({ selection }: FieldFocusInfo): this {
    this.focus();
    if (selection) this.getFocusDomRef()?.setSelectionRange(...selection);
    return this;
  }

  /** Stores the typed text. If a binding's type reformats it, the field goes on showing it as typed. */
  oninput(): void {
    const text = this.getFocusDomRef()?.value;
    if (text === undefined) return;
    this._oText.shown = text;
    this._oText.open();
    this._oText.storeTyped(text, () => this.setProperty("value", text, true));
  }

  onfocusout(): void {
    const { shown } = this._oText;
    if (shown !== undefined) this._oText.commit(() => this.setValue(shown));
  }

  /** Focuses the field, and keeps the click from choosing the item. */
  onclick(event: ControlEvent): void {
    event.stopPropagation();
    this._claimHighlight();
    this.focus();
  }

  onkeydown(event: ControlEvent): void {
    this._claimHighlight();
    if (EDITING_KEYS.has(event.keyCode || event.which)) event.stopPropagation();
  }

  /**
   * Highlights this item, so that Enter chooses it: the field keeps the focus when the mouse takes the highlight away.
   */
  private _claimHighlight(): void {
    const menu = this.getParent<Menu>();
    if (menu && menu.oHoveredItem !== this) menu.setHoveredItem(this);
  }
}

function writeField(rm: RenderWriter, item: MenuTextFieldItem, text: string, enabled: boolean): void {
  const state = enabled ? item.getValueState() : "None";
  const stateText = ValueStateSupport.getAdditionalText(state);
  rm.write(`<input id="${item.getId()}-tf" type="text" tabindex="-1" autocomplete="off"`);
  rm.writeAttributeEscaped("value", text);
  if (!enabled) rm.writeAttribute("disabled", "disabled");
  if (stateText) rm.writeAttributeEscaped("title", stateText);
  if (state === "Error") rm.writeAccessibilityState({ invalid: true });

  rm.addClass("qelUiMnuTfItemTf").addClass(enabled ? "qelUiMnuTfItemTfEnbl" : "qelUiMnuTfItemTfDsbl");
  rm.addClass(state === "Error" && "qelUiMnuTfItemTfErr").addClass(state === "Warning" && "qelUiMnuTfItemTfWarn");
  rm.writeClasses().write(">");
}
