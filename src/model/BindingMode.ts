import { declareEnum, type EnumValue } from "../base/classes";

/** Which way values travel between a model and a bound property, and how often. */
const BindingMode = declareEnum("qel.ui.model.BindingMode", ["OneWay", "TwoWay", "OneTime"]);
type BindingMode = EnumValue<typeof BindingMode>;

export default BindingMode;
