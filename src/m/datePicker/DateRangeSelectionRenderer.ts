import Renderer from "../../core/rendering/Renderer";
import DatePickerRenderer from "./DatePickerRenderer";

/** Renders as the date picker does. The control supplies the text with both dates. */
const DateRangeSelectionRenderer = Renderer.extend(DatePickerRenderer, {});

export default DateRangeSelectionRenderer;
