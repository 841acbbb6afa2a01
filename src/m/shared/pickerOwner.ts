import type ManagedObject from "../../base/ManagedObject";
import type Control from "../../core/Control";
import { containsOrEquals } from "../../kit/dom";
import { type Picker, pickerOf, type PickerType } from "./picker";

export interface PickerMethods {
  getPickerType(): PickerType;
  /** Chooses between popover and dialog. Has no effect once the picker exists. */
  setPickerType(type: PickerType): void;
  /** Returns the picker, making it on first need, or null once the control is destroyed. */
  getPicker(): Picker | null;
  open(): this;
  close(): this;
  /** Tells whether the picker is open, opening or closing. */
  isOpen(): boolean;
  isOpenArea(node: Node | null): boolean;
  /** Tells whether the picker has anything to show. */
  hasContent(): boolean;
  /** Hook: adds further content just before the picker opens. */
  addContent(picker?: Picker): void;
}

/** A control with the aggregations `items` and `picker`. */
interface Host extends Control {
  createPicker(type: PickerType): Picker;
  /** Returns the node at which a tap opens and closes the picker. */
  getOpenArea(): HTMLElement | null;
}

type Enriched = Host & PickerMethods & { _sPickerType: PickerType };

const methods = {
  getPickerType(this: Enriched): PickerType {
    return this._sPickerType;
  },

  setPickerType(this: Enriched, type: PickerType): void {
    this._sPickerType = type;
  },

  getPicker(this: Enriched): Picker | null {
    return this.bIsDestroyed ? null : this.createPicker(this.getPickerType());
  },

  open(this: Enriched): Enriched {
    this.getPicker()?.open();
    return this;
  },

  close(this: Enriched): Enriched {
    pickerOf(this)?.close();
    return this;
  },

  isOpen(this: Enriched): boolean {
    return pickerOf(this)?.isOpen() ?? false;
  },

  isOpenArea(this: Enriched, node: Node | null): boolean {
    return containsOrEquals(this.getOpenArea(), node);
  },

  hasContent(this: Enriched): boolean {
    return this._peekAggregation("items").length > 0;
  },

  addContent(): void {},
};

/** Mixin that gives a class the `PickerMethods`. The picker is rendered when it opens, and never by its owner. */
export function ownPicker(prototype: Host): void {
  const { invalidate } = prototype;
  Object.assign(prototype, methods, {
    invalidate(this: Enriched, origin?: ManagedObject): void {
      if (!origin || origin !== pickerOf(this)) invalidate.call(this, origin);
    },
  });
}
