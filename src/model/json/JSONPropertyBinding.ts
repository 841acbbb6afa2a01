import { declareClass, published } from "../../base/classes";
import ClientPropertyBinding from "../ClientPropertyBinding";

/** Binds one value of a JSON model. */
@published
export default class JSONPropertyBinding extends declareClass(
  ClientPropertyBinding,
  "qel.ui.model.json.JSONPropertyBinding",
) {}
