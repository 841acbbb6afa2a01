import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import { libraryText as unifiedText } from "../../unified/shared/texts";
import InputBaseRenderer from "../input/InputBaseRenderer";
import type DatePicker from "./DatePicker";

const DatePickerRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterClasses(rm: RenderWriter): void {
    rm.addClass("qelMDP").addClass("qelMInputVH");
    rm.addClass(isExplorerBefore(11) && "qelMInputIE9");
  },

  writeInnerValue(rm: RenderWriter, picker: DatePicker): void {
    rm.writeAttributeEscaped("value", picker._getCommittedText());
  },

  writeAccessibilityState(rm: RenderWriter, picker: DatePicker): void {
    rm.writeAccessibilityState(picker, {
      role: "combobox",
      multiline: false,
      autocomplete: "none",
      haspopup: true,
      owns: `${picker.getId()}-cal`,
      describedby: { value: `${picker.getId()}-Descr`, append: true },
      invalid: picker.getValueState() === "Error" || null,
    });
  },

  /** Makes the field read-only on a mobile device, which shows the calendar instead of its on-screen keyboard. */
  writeInnerAttributes(rm: RenderWriter, picker: DatePicker): void {
    if (picker._bMobile) rm.writeAttribute("readonly", "readonly");
  },

  writeInnerContent(rm: RenderWriter, picker: DatePicker): void {
    if (picker._isChangeable()) renderIcon(rm, picker);
    renderDescription(rm, picker);
  },
});

/** Renders the calendar icon. It can take the focus, so that a click on it stays inside the popup's auto-close area. */
function renderIcon(rm: RenderWriter, picker: DatePicker): void {
  rm.write('<div class="qelMInputValHelp">');
  rm.writeIcon("qel-icon://appointment-2", "qelMInputValHelpInner", { id: `${picker.getId()}-icon`, tabindex: -1 });
  rm.write("</div>");
}

/** The value state is told apart from it, as for every field. */
function renderDescription(rm: RenderWriter, picker: DatePicker): void {
  const tooltip = picker.getTooltip_AsString();
  rm.write(`<span id="${picker.getId()}-Descr" style="visibility: hidden; display: none;">`);
  rm.writeEscaped(unifiedText("DATEPICKER_DATE_TYPE") + (tooltip ? `. ${tooltip}` : "")).write("</span>");
}

export default DatePickerRenderer;
