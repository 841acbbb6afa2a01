import { declareEnum, type EnumValue } from "../../../base/classes";

/** Whether requests travel one by one or grouped into batches. A model decides that by its `useBatch` setting. */
const BatchMode = declareEnum("qel.ui.model.odata.v2.BatchMode", ["None", "Group"]);
type BatchMode = EnumValue<typeof BatchMode>;

export default BatchMode;
