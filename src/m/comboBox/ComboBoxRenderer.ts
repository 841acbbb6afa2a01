/*
 * Adds the class names of the plain combo box to those of the base renderer, which each method
 * calls first with its own this. The outer element also gets the classes for the value state, so
 * the styling follows that state from one rendering to the next.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ComboBox from "./ComboBox";
import ComboBoxBaseRenderer from "./ComboBoxBaseRenderer";
import { stateClasses } from "./names";

const ComboBoxRenderer = Renderer.extend(ComboBoxBaseRenderer, {
  CSS_CLASS: "qelMComboBox",

  addOuterClasses(rm: RenderWriter, box: ComboBox): void {
    ComboBoxBaseRenderer.addOuterClasses.call(this, rm, box);
    for (const name of ["qelMComboBox", "qelMComboBoxInput", ...stateClasses(box.getValueState())]) rm.addClass(name);
  },

  addInnerClasses(rm: RenderWriter, box: ComboBox): void {
    ComboBoxBaseRenderer.addInnerClasses.call(this, rm, box);
    rm.addClass("qelMComboBoxInputInner");
  },

  addButtonClasses(rm: RenderWriter, box: ComboBox): void {
    ComboBoxBaseRenderer.addButtonClasses.call(this, rm, box);
    rm.addClass("qelMComboBoxArrow");
  },
});

export default ComboBoxRenderer;
