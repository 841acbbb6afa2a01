import Renderer from "../../core/rendering/Renderer";
import DatePickerRenderer from "./DatePickerRenderer";

/** The date picker's markup; the control's own text for the field holds both dates. */
const DateRangeSelectionRenderer = Renderer.extend(DatePickerRenderer, {});

export default DateRangeSelectionRenderer;
