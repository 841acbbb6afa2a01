/*
 * Renders a combo box as an input field with a combobox role and an arrow button, building on the
 * input's renderer. The methods fill in the outer element, the inner field and the content behind
 * it, all through the same writer. Derived renderers override single methods and call these with
 * their own this, so that nested calls reach their overrides.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import InputBaseRenderer from "../input/InputBaseRenderer";
import { libraryText } from "../shared/texts";
import type ComboBoxBase from "./ComboBoxBase";

const ComboBoxBaseRenderer = Renderer.extend(InputBaseRenderer, {
  CSS_CLASS: "qelMComboBoxBase",

  addOuterStyles(rm: RenderWriter, box: ComboBoxBase): void {
    rm.addStyle("max-width", box.getMaxWidth());
  },

  addOuterClasses(rm: RenderWriter, box: ComboBoxBase): void {
    rm.addClass("qelMComboBoxBase").addClass("qelMComboBoxBaseInput");
    // An enabled box passes false here instead of a class name, and so does an editable one on the
    // next line.
    rm.addClass(!box.getEnabled() && "qelMComboBoxBaseDisabled");
    rm.addClass(!box.getEditable() && "qelMComboBoxBaseReadonly");
  },

  writeOuterAttributes(rm: RenderWriter): void {
    rm.writeAttribute("role", "combobox");
  },

  writeAccessibilityState(rm: RenderWriter, box: ComboBoxBase): void {
    InputBaseRenderer.writeAccessibilityState.call(this, rm, box);
    // Before the box has a list, this is undefined, so there is no id to refer to.
    const controls = box.getList()?.getId();
    rm.writeAccessibilityState({ role: "combobox", expanded: box.isOpen(), autocomplete: "both", controls });
  },

  writeInnerAttributes(rm: RenderWriter): void {
    rm.write(' autocomplete="off" autocorrect="off" autocapitalize="off"');
  },

  addInnerClasses(rm: RenderWriter, box: ComboBoxBase): void {
    rm.addClass("qelMComboBoxBaseInputInner").addClass(!box.getEditable() && "qelMComboBoxBaseInputInnerReadonly");
  },

  /** Writes the arrow button. Without its `type` it would submit a form around the field. */
  writeInnerContent(rm: RenderWriter, box: ComboBoxBase): void {
    rm.write(`<button type="button" tabindex="-1" id="${box.getId()}-arrow"`);
    // Called through this, so a derived renderer's classes join the button before writeClasses
    // puts them out.
    this.addButtonClasses(rm, box);
    rm.writeClasses().writeAccessibilityState({ label: libraryText("COMBOBOX_SHOW_OPTIONS") });
    rm.write("></button>");
  },

  addButtonClasses(rm: RenderWriter, _box: ComboBoxBase): void {
    rm.addClass("qelMComboBoxBaseArrow");
  },
});

export default ComboBoxBaseRenderer;
