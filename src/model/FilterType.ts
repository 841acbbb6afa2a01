import { declareEnum, type EnumValue } from "../base/classes";

/** The two filter lists of a binding, kept apart so that a control's search leaves the application's filters alone. */
const FilterType = declareEnum("qel.ui.model.FilterType", ["Application", "Control"]);
type FilterType = EnumValue<typeof FilterType>;

export default FilterType;
