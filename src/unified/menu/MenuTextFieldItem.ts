import { declareClass, type Optional, published } from "../../base/classes";
import type { FocusInfo } from "../../core/Element";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ValueStateSupport from "../../core/ValueStateSupport";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { writeRow } from "./itemMarkup";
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
  /** What the user has typed since the value was last set. A binding's type may have reformatted `value` meanwhile. */
  private _sTyped?: string;

  override render(rm: RenderWriter, item: MenuTextFieldItem, menu: Menu, info: ItemRenderInfo): void {
    const id = item.getId();
    writeRow(rm, { item, menu, info, labelParts: ["lbl"], className: "qelUiMnuTfItm" }, () => {
      rm.write(`<div id="${id}-txt" class="qelUiMnuItmTxt">`);
      rm.write(`<label id="${id}-lbl" for="${id}-tf" class="qelUiMnuTfItemLbl">`).writeEscaped(item.getLabel());
      rm.write('</label><div class="qelUiMnuTfItmStretch"></div><div class="qelUiMnuTfItemWrppr">');
      writeField(rm, item, item._sTyped ?? item.getValue(), menu.checkEnabled(item));
      rm.write("</div></div>");
    });
  }

  /** Sets the value and shows it without a rendering, so that the caret stays. */
  override setValue(value: Optional<string>): this {
    this.setProperty("value", value, true);
    this._sTyped = undefined;
    const field = this.getFocusDomRef();
    if (field && field.value !== this.getValue()) field.value = this.getValue();
    return this;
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
    const field = this.getFocusDomRef();
    if (!field) return;
    const { value, selectionStart, selectionEnd } = field;
    this.setValue(value);
    this._sTyped = value;
    if (field.value === value) return;
    field.value = value;
    field.setSelectionRange(selectionStart, selectionEnd);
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
