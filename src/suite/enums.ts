/*
 * Declares the names a task circle's color can take, as one value and type.
 */
import { declareEnum, type EnumValue } from "../base/classes";

export const TaskCircleColor = declareEnum("qel.ui.suite.TaskCircleColor", ["Red", "Yellow", "Green", "Gray"]);
export type TaskCircleColor = EnumValue<typeof TaskCircleColor>;
