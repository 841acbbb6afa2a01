import { declareClass, published } from "./classes";
import BaseObject from "./Object";

export interface Poolable {
  /** Readies the object for a borrower. */
  init(...args: never[]): void;
  /** Lets go of what the last borrower gave it. */
  reset(): void;
}

/** Lends out objects of one class, and makes a new one only when none is free. */
@published
export default class ObjectPool<Pooled extends Poolable> extends declareClass(BaseObject, "qel.ui.base.ObjectPool") {
  private readonly _fnClass: new () => Pooled;
  private readonly _aFreeObjects: Pooled[] = [];

  constructor(pooledClass: new () => Pooled) {
    super();
    this._fnClass = pooledClass;
  }

  borrowObject(...args: Parameters<Pooled["init"]>): Pooled {
    const borrowed = this._aFreeObjects.pop() ?? new this._fnClass();
    borrowed.init(...args);
    return borrowed;
  }

  returnObject(borrowed: Pooled): void {
    borrowed.reset();
    if (!this._aFreeObjects.includes(borrowed)) this._aFreeObjects.push(borrowed);
  }
}
