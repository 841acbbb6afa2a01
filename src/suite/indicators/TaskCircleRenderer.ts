/*
 * Draws a task circle as a single div with the number as its text. The range is widened to hold
 * the value first, and the size, the accessibility state and the text all come from that result,
 * so they agree.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { TaskCircleColor } from "../enums";
import { circleOf, openIndicator, rangeOf } from "./indicator";
import type TaskCircle from "./TaskCircle";

const DIAMETER_STYLES = ["width", "height", "line-height", "border-radius", "-moz-border-radius"];

const TaskCircleRenderer = {
  render(rm: RenderWriter, circle: TaskCircle): void {
    const range = rangeOf(circle.getValue(), circle.getMinValue(), circle.getMaxValue());
    const { diameter, fontSize } = circleOf(range);
    // Only an own key of the enum gets into the class name; other values turn gray.
    const color = Object.hasOwn(TaskCircleColor, circle.getColor()) ? circle.getColor() : TaskCircleColor.Gray;

    openIndicator(rm, circle, range.valuenow, range);
    rm.addClass("qelUiTaskCircle").addClass(`qelUiTaskCircleColor${color}`).writeClasses();
    for (const style of DIAMETER_STYLES) rm.addStyle(style, `${diameter}px`);
    rm.addStyle("font-size", `${fontSize}px`).writeStyles().write(`>${range.valuenow}</div>`);
  },
};

export default TaskCircleRenderer;
