import { declareEnum, type EnumValue } from "../base/classes";

/** How a filter compares the value of an entry with its own. `BT` is "between"; the last three need texts. */
const FilterOperator = declareEnum("qel.ui.model.FilterOperator", [
  "EQ",
  "NE",
  "LT",
  "LE",
  "GT",
  "GE",
  "BT",
  "Contains",
  "StartsWith",
  "EndsWith",
]);
type FilterOperator = EnumValue<typeof FilterOperator>;

export default FilterOperator;
