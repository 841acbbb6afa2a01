/*
 * Adds to the inherited input rendering one class on the outer element and a pointer class, which
 * is set only while the field is both enabled and editable.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import InputBaseRenderer from "../input/InputBaseRenderer";
import type DateTimeInput from "./DateTimeInput";

const DateTimeInputRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterClasses(rm: RenderWriter): void {
    rm.addClass("qelMDTI");
  },

  addCursorClass(rm: RenderWriter, input: DateTimeInput): void {
    rm.addClass(input.getEnabled() && input.getEditable() && "qelMPointer");
  },
});

export default DateTimeInputRenderer;
