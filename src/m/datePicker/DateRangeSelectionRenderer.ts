import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import DatePickerRenderer from "./DatePickerRenderer";
import type DateRangeSelection from "./DateRangeSelection";

/** Renders as the date picker does. The control supplies the text with both dates. */
const DateRangeSelectionRenderer = Renderer.extend(DatePickerRenderer, {
  /** Also asks for the room of both dates, where the field's content decides on its width. */
  writeInnerAttributes(rm: RenderWriter, picker: DateRangeSelection): void {
    DatePickerRenderer.writeInnerAttributes.call(this, rm, picker);
    rm.writeAttribute("size", 26);
  },
});

export default DateRangeSelectionRenderer;
