/*
 * Writes the field of a select: a root div with either an icon alone or a label and an arrow,
 * followed on demand by a hidden native select. The label and the fallback option draw on the same
 * helper for the text. The parts carry the control's id plus a suffix such as -label or -arrow, by
 * which other code finds them, so the suffixes must stay as they are.
 */
import { addTextAlign, writeTextDirection } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ValueStateSupport from "../../core/ValueStateSupport";
import Device from "../../kit/Device";
import type Select from "./Select";

const SelectRenderer = {
  CSS_CLASS: "qelMSlt",

  render(rm: RenderWriter, select: Select): void {
    const title = ValueStateSupport.enrichTooltip(select, select.getTooltip_AsString());

    rm.write("<div");
    this.addStyleClass(rm, select);
    addRootClasses(rm, select);
    // With an automatic width the set width is left out, and of the two only max-width still
    // applies.
    if (!select.getAutoAdjustWidth()) rm.addStyle("width", select.getWidth());
    rm.addStyle("max-width", select.getMaxWidth());
    rm.writeControlData(select).writeStyles().writeClasses();
    this.writeAccessibilityState(rm, select);
    if (title) rm.writeAttributeEscaped("title", title);
    if (select.getEnabled()) rm.writeAttribute("tabindex", 0);
    rm.write(">");

    if (select.getType() === "IconOnly") {
      this.renderIcon(rm, select);
    } else {
      this.renderLabel(rm, select);
      this.renderArrow(rm, select);
    }
    // The native select stands inside the root, after the visible parts, and only when the control
    // asks for it.
    if (select._isRequiredSelectElement()) this.renderSelectElement(rm, select);
    rm.write("</div>");
  },

  renderLabel(rm: RenderWriter, select: Select): void {
    rm.write(`<label class="qelMSltLabel" id="${select.getId()}-label" for="${select.getId()}"`);
    writeTextDirection(rm, select.getTextDirection());
    // This only collects a style, so it has to come before writeStyles, and both before the tag is
    // closed.
    addTextAlign(rm, select.getTextAlign(), select.getTextDirection());
    rm.writeStyles().write(">").writeEscaped(selectedText(select)).write("</label>");
  },

  renderArrow(rm: RenderWriter, select: Select): void {
    rm.write(`<span class="qelMSltArrow" id="${select.getId()}-arrow"></span>`);
  },

  renderIcon(rm: RenderWriter, select: Select): void {
    rm.writeIcon(select.getIcon(), "qelMSltIcon", { id: `${select.getId()}-icon` });
  },

  /** Writes an invisible native select, which makes the field as wide as the widest item and is what a form submits. */
  renderSelectElement(rm: RenderWriter, select: Select): void {
    rm.write('<select class="qelMSltNative"');
    if (select.getName()) rm.writeAttributeEscaped("name", select.getName());
    // The native element is kept out of the tab order and away from screen readers, which would
    // otherwise meet a second field beside the root with its combobox role.
    rm.write(` id="${select.getId()}-select" aria-hidden="true" tabindex="-1">`);
    this.renderOptions(rm, select, selectedText(select));
    rm.write("</select>");
  },

  renderOptions(rm: RenderWriter, select: Select, selectedItemText: string): void {
    const [items, selectedItem] = [select.getItems(), select.getSelectedItem()];
    // The options have no value attribute, so a form submits the text of the item and not its key.
    for (const item of items) renderOption(rm, item.getText(), item === selectedItem);
    if (items.length === 0) renderOption(rm, selectedItemText, false);
  },

  /** Hook: adds further classes to the root. */
  addStyleClass(_rm: RenderWriter, _select: Select): void {},

  writeAccessibilityState(rm: RenderWriter, select: Select): void {
    rm.writeAccessibilityState(select, { role: "combobox", expanded: select.isOpen(), live: "polite" });
  },
};

/**
 * Gives an empty string when nothing is selected, so the label is then written without text.
 */
const selectedText = (select: Select): string => select.getSelectedItem()?.getText() ?? "";

function addRootClasses(rm: RenderWriter, select: Select): void {
  rm.addClass("qelMSlt").addClass(`qelMSlt${select.getType()}`).addClass("qelMSltWithArrow");
  rm.addClass(!select.getEnabled() && "qelMSltDisabled");
  rm.addClass(select.getAutoAdjustWidth() && "qelMSltAutoAdjustedWidth");
  rm.addClass(select.getIcon() !== "" && "qelMSltWithIcon");
  rm.addClass(select.getEnabled() && Device.system.desktop && "qelMSltHoverable");
}

function renderOption(rm: RenderWriter, text: string, selected: boolean): void {
  rm.write(selected ? "<option selected>" : "<option>");
  rm.writeEscaped(text).write("</option>");
}

export default SelectRenderer;
