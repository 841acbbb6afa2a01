import { declareEnum, type EnumValue } from "../../base/classes";

/** How a binding learns the length of a collection. */
const CountMode = declareEnum("qel.ui.model.odata.CountMode", [
  // By a `$count` request of its own, before the data is read.
  "Request",
  // With the data, until the length is known.
  "Inline",
  // With every read of data.
  "InlineRepeat",
  // As with "Request" and "Inline" together.
  "Both",
  "None",
]);
type CountMode = EnumValue<typeof CountMode>;

export default CountMode;
