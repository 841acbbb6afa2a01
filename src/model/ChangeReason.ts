import { declareEnum, type EnumValue } from "../base/classes";

/** Why a binding fired "change" or "refresh". */
const ChangeReason = declareEnum("qel.ui.model.ChangeReason", {
  Sort: "sort",
  Filter: "filter",
  Change: "change",
  Context: "context",
  Refresh: "refresh",
});
type ChangeReason = EnumValue<typeof ChangeReason>;

export default ChangeReason;
