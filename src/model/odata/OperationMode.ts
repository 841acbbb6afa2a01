import { declareEnum, type EnumValue } from "../../base/classes";

/** Where a binding filters and sorts: in the service, or on the client after reading the whole collection. */
const OperationMode = declareEnum("qel.ui.model.odata.OperationMode", ["Server", "Client"]);
type OperationMode = EnumValue<typeof OperationMode>;

export default OperationMode;
