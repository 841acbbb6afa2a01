import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";
import type Model from "./Model";

/** A pointer into a model. Get one from `Model.getContext`, so that equal paths give the same object. */
@published
export default class Context extends declareClass(BaseObject, "qel.ui.model.Context", {
  abstract: true,
  publicMethods: ["getModel", "getPath", "getProperty", "getObject"],
}) {
  oModel: Model;
  sPath: string;

  constructor(model: Model, path: string) {
    super();
    this.oModel = model;
    this.sPath = path;
  }

  getModel(): Model {
    return this.oModel;
  }

  /** Returns the absolute path, extended by `subPath` when one is given. */
  getPath(subPath?: string): string {
    return subPath ? `${this.sPath}/${subPath}` : this.sPath;
  }

  getProperty(path?: string): unknown {
    return this.oModel.getProperty(path, this);
  }

  getObject(path?: string): unknown {
    return this.oModel.getObject(path, this);
  }

  override toString(): string {
    return this.sPath;
  }
}
