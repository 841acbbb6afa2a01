import { declareClass, published } from "../base/classes";
import Model from "./Model";

/** The base of models that describe the structure of another model's data. */
@published
export default abstract class MetaModel extends declareClass(Model, "qel.ui.model.MetaModel") {}
