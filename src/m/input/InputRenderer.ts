/*
 * Extends the base renderer with what a single-line input adds: the field's type, the value help
 * icon and a description beside the field. It only fills in hooks, so the base decides when each
 * part is written.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { getCore } from "../../kit/core";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import type Input from "./Input";
import InputBaseRenderer from "./InputBaseRenderer";

const InputRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterClasses(rm: RenderWriter, input: Input): void {
    rm.addClass("qelMInput").addClass(input.getDescription() && "qelMInputDescription");
    // Without an available value help, `valueHelpOnly` leaves no class behind.
    if (!input._hasValueHelp()) return;
    rm.addClass("qelMInputVH").addClass(input.getValueHelpOnly() && "qelMInputVHO");
    rm.addClass(isExplorerBefore(11) && "qelMInputIE9");
  },

  addPlaceholderStyles: addFieldWidth,

  writeInnerAttributes(rm: RenderWriter, input: Input): void {
    rm.writeAttribute("type", input.getType().toLowerCase());
    // Some browsers take the decimal sign of a number from the field's language.
    if (input.getType() === "Number") rm.writeAttribute("lang", getCore().getConfiguration().getFormatLocale());
    if (refusesTyping(input)) rm.writeAttribute("readonly", "readonly");
    if (input._hasValueHelp()) {
      rm.writeAccessibilityState({ describedby: { value: input._sAriaF4LabelId, append: true } });
    }
  },

  addInnerStyles: addFieldWidth,

  // An `input` cannot have children, so this markup follows it as a sibling. The span encloses
  // both icon and description and is left out when there is no description.
  writeInnerContent(rm: RenderWriter, input: Input): void {
    const description = input.getDescription();
    if (description) rm.write("<span>");
    this.writeValueHelpIcon(rm, input);
    if (description) rm.writeEscaped(description).write("</span>");
  },

  writeValueHelpIcon(rm: RenderWriter, input: Input): void {
    if (!input._hasValueHelp()) return;
    rm.write('<div class="qelMInputValHelp">');
    rm.renderControl(input._getValueHelpIcon());
    rm.write("</div>");
  },
});

/**
 * Serves the label and the field alike, so the placeholder label stays as wide as the field it
 * covers. An empty field width falls back to half: 150px in a 300px control.
 */
function addFieldWidth(rm: RenderWriter, input: Input): void {
  if (input.getDescription()) rm.addStyle("width", input.getFieldWidth() || "50%");
}

/**
 * Typing is also refused where it happens in the suggestion dialog's own field instead.
 */
function refusesTyping(input: Input): boolean {
  const isDisabledPassword = !input.getEnabled() && input.getType() === "Password";
  const typesInDialog = input.getShowSuggestion() && input._bUseDialog;
  return isDisabledPassword || typesInDialog || input._isValueHelpOnly();
}

export default InputRenderer;
