import { isObject } from "../../kit/objects";
import type Model from "../../model/Model";
import type PropertyBinding from "../../model/PropertyBinding";
import type ManagedObject from "../ManagedObject";
import { findPropertyBindingInfo, getPartBinding } from "./bindingInfo";
import { isMovingAlong } from "./movedRecords";
import { closeEntry, isOpenEntry, objectsWithOpenEntries, openEntry } from "./openEntries";

const texts = new WeakMap<ManagedObject, Map<string, FieldText>>();

/**
 * The text of a field: what is stored, what is shown in its place, and for which record. It may stand for several
 * properties, such as a value and its date. Any other bound property that the user can change has one too, once its
 * model does not take a value.
 */
export class FieldText {
  /** The text that was last committed or set from outside. */
  stored = "";
  /** What the field shows in place of its property's value. */
  shown?: string;
  /** For each property that holds what its model has not got: the records behind the parts of its binding. */
  private readonly records = new Map<string, unknown[]>();

  constructor(
    readonly object: ManagedObject,
    private readonly properties: readonly string[],
  ) {
    const known = texts.get(object) ?? new Map<string, FieldText>();
    for (const property of properties) known.set(property, this);
    texts.set(object, known);
  }

  /** Notes that the model has not got what was set, so that another record's value replaces it. */
  hold(): void {
    for (const property of this.properties) {
      const records = recordsOf(this.object, property);
      if (records) this.records.set(property, records);
    }
  }

  /** Notes that the model has not got what the user has entered, because it is refused or still being typed. */
  open(): void {
    this.hold();
    openEntry(this);
  }

  /** Notes that the user has put the stored text back. */
  settle(): void {
    closeEntry(this);
  }

  /** Notes that the field shows its property's value again: the text was committed or replaced. */
  close(): void {
    this.shown = undefined;
    closeEntry(this);
  }

  /** Notes that the property has its model's value again. */
  release(property: string): void {
    this.close();
    this.records.delete(property);
  }

  /** Returns whether the user is typing a text that is not committed. */
  isTyped(): boolean {
    return this.shown !== undefined && this.isOpen();
  }

  isOpen(): boolean {
    return isOpenEntry(this);
  }

  isHeld(property: string): boolean {
    return this.records.has(property);
  }

  /** Returns whether the property holds a value that is for another record than the one that is bound now. */
  isLeftBehind(property: string): boolean {
    const records = this.records.get(property);
    return !!records && !isMovingAlong() && !areSame(records, recordsOf(this.object, property));
  }

  /**
   * Returns what tells a field that is about to replace this one which text to go on with. There is none if it shows
   * another record or another value.
   */
  handOver(): (successor: FieldText) => string | undefined {
    const { stored, shown } = this;
    const records = this.records.get("value");
    return (successor) =>
      successor.stored === stored && areSame(records, recordsOf(successor.object, "value")) ? shown : undefined;
  }
}

export const findFieldText = (object: ManagedObject, property: string): FieldText | undefined =>
  texts.get(object)?.get(property);

export const fieldTextOf = (object: ManagedObject, property: string): FieldText =>
  findFieldText(object, property) ?? new FieldText(object, [property]);

/** Puts a model's values in place of what it has not got, for a model that has just given up its changes. */
export function dropEnteredTexts(model: Model, isConcerned: (binding: PropertyBinding) => boolean = () => true): void {
  for (const object of objectsWithOpenEntries()) {
    for (const [property, text] of texts.get(object) ?? []) {
      const info = findPropertyBindingInfo(object, property);
      const parts = info?.parts.map((_, index) => getPartBinding(info, index)) ?? [];
      if (!parts.some((part) => part?.getModel() === model && isConcerned(part))) continue;
      text.close();
      info?.modelChangeHandler?.();
    }
  }
}

const areSame = (records: unknown[] = [], others: unknown[] = []): boolean =>
  records.every((record, index) => record === others[index]);

/** Returns the record behind each relative part. A plain value has no identity, so its context stands in. */
function recordsOf(object: ManagedObject, property: string): unknown[] | undefined {
  const info = findPropertyBindingInfo(object, property);
  if (!info?.binding) return undefined;
  return info.parts.map((_, index) => {
    const part = getPartBinding(info, index);
    const context = part?.isRelative() ? part.getContext() : undefined;
    const record = context?.getObject();
    return isObject(record) ? record : (context ?? undefined);
  });
}
