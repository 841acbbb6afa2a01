import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import { hashListener, type HistoryDirection } from "../../platform/hash";

let instance: History | undefined;

/** Tells how the user moves through the browser's history. */
@published
export default class History extends declareClass(BaseObject, "qel.ui.core.routing.History") {
  static getInstance(): History {
    return (instance ??= new History());
  }

  /** Returns the direction of the last hash change: "Unknown" before the first one, and after a replacement. */
  getDirection(): HistoryDirection {
    return hashListener.getDirection();
  }
}
