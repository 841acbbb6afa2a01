import { isObject } from "../../kit/objects";
import type Binding from "../../model/Binding";
import type Model from "../../model/Model";
import type PropertyBinding from "../../model/PropertyBinding";
import { withAncestors } from "./children";
import type ManagedObject from "../ManagedObject";
import { findPropertyBindingInfo, getPartBinding, isAggregationBinding } from "./bindingInfo";
import { toModelName } from "./modelNames";
import { isMovingAlong } from "./movedRecords";
import { closeEntry, isOpenEntry, objectsWithOpenEntries, openEntry } from "./openEntries";
import { UnfinishedText } from "./unfinishedText";

/** Where the record of a bound value is, as far as there is one. */
interface Place {
  model: Model;
  path: string | undefined;
}

/** Tells whether the record at a place is the one that was noted. */
type RecordNote = (place: Place) => boolean;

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
  /** The stored text is one that the model has refused. */
  private isRefused = false;
  /** For each property that holds what its model has not got, and for each target: the records behind its binding. */
  private readonly records = new Map<string, RecordNote[]>();
  /** What the bindings had when the user began to type. */
  private seen: ReadonlyMap<PropertyBinding, unknown> = new Map();
  /** For each property that is stored with every key: what that has done to its models. */
  private readonly unfinished = new Map<string, UnfinishedText>();

  /**
   * `targets` are members to which the text will be added in the end, such as tokens. `onStray` runs when the object has
   * moved on to another record than the one for which the text was typed.
   */
  constructor(
    readonly object: ManagedObject,
    private readonly properties: readonly string[],
    private readonly targets: readonly string[] = [],
    private readonly onStray?: () => void,
  ) {
    const known = texts.get(object) ?? new Map<string, FieldText>();
    for (const property of properties) known.set(property, this);
    texts.set(object, known);
  }

  /** Notes that the model has not got what was set, so that another record's value replaces it. */
  hold(): void {
    this._noteRecords(noteObject);
  }

  private _noteRecords(note: (place: Place) => RecordNote, names = this._listBound()): void {
    for (const name of names) {
      const places = placesOf(this.object, name);
      if (places) this.records.set(name, places.map(note));
    }
  }

  /** Lists the bound members, or else the contexts around the field, whose owner may store the text in their records. */
  private _listBound(): string[] {
    const bound = [...this.properties, ...this.targets].filter((name) => placesOf(this.object, name));
    return bound.length > 0 ? bound : listContexts(this.object);
  }

  private _listParts(): PropertyBinding[] {
    return this.properties.flatMap((property) => partsOf(this.object, property));
  }

  /** Notes that the model has not got what the user has entered, because it is refused or still being typed. */
  open(): void {
    if (!this.isOpen()) {
      this._noteRecords(noteRecord);
      this.seen = new Map(this._listParts().map((part) => [part, part.getValue()]));
    }
    openEntry(this);
  }

  /** Notes that the model has refused what was committed. */
  refuse(): void {
    this.open();
    this.isRefused = true;
  }

  /** Follows a move of the object, either along with its record or to another one. */
  followMove(): void {
    if (isMovingAlong()) this._noteRecords(this.isOpen() ? noteRecord : noteObject, [...this.records.keys()]);
    else this.dropStray();
  }

  /** Notes the records as they are now, so that they are recognised however much of them changes in the end. */
  followChanges(): void {
    this._noteRecords(
      noteRecord,
      [...this.records.keys()].filter((name) => !this.isLeftBehind(name)),
    );
  }

  /** Has the field give up a text that was typed for another record. */
  dropStray(): void {
    if (this.isStray()) this.onStray?.();
  }

  /** Notes that the user has put the stored text back. */
  settle(): void {
    if (this.isRefused) this.shown = undefined;
    else closeEntry(this);
  }

  /** Notes that the field shows its property's value again: the text was committed or replaced. */
  close(): void {
    this.shown = undefined;
    this.isRefused = false;
    closeEntry(this);
  }

  /** Notes that the property has its model's value again. */
  release(property: string): void {
    this.close();
    this.records.delete(property);
    this.unfinished.delete(property);
  }

  /** Gives the models an unfinished text, by `write`. */
  storeUnfinished(property: string, write: () => void): void {
    const unfinished = this.unfinished.get(property) ?? new UnfinishedText();
    this.unfinished.set(property, unfinished);
    unfinished.store(partsOf(this.object, property), write);
  }

  /** Stores a text in the middle of typing, by `set`. With the committed text, the models get back what they had then. */
  storeTyped(text: string, set: () => void): void {
    const { stored } = this;
    if (text === stored) this.storeAgain(set);
    else set();
    this.stored = stored;
  }

  /** Stores the committed text, of whose value it may show only a part, such as two decimals. */
  private storeAgain(set: () => void): void {
    this.withdrawUnfinished();
    const parts = this._listParts();
    const again = new UnfinishedText();
    again.store(parts, set);
    again.withdraw(parts);
  }

  /** Commits the text that `set` gives to the property. Models that have refused it as it was typed are asked once more. */
  commit(set: () => void): void {
    const refused = [...this.unfinished].filter(([, { isRefused }]) => isRefused).map(([property]) => property);
    this.unfinished.clear();
    for (const [part, value] of this.seen) part._oSeen = { value };
    try {
      set();
    } finally {
      for (const part of this.seen.keys()) part._oSeen = undefined;
    }
    // An equal text was not written again.
    for (const property of refused) if (!this.isRefused && this.isHeld(property)) this.offerAgain(property);
  }

  /** Asks the models once more to take a refused text that the user has typed again, since news may have made it valid. */
  offerRefused(): void {
    if (!this.isRefused) return;
    for (const property of this.properties) if (this.isHeld(property)) this.offerAgain(property);
  }

  /** Asks the models once more to take what they have refused. */
  offerAgain(property: string): void {
    const value = this.object.getProperty(property);
    this.object.updateModelProperty(property, value, value);
  }

  /** Notes that a committed text still waits for its place among the targets. */
  keepForTargets(text: string): void {
    const isStored = this.properties.some((property) => this.object.isBound(property));
    if (!text || isStored || !this.targets.some((target) => this.object.isBound(target))) return;
    this.shown = text;
    this.open();
  }

  /** Gives the models back what they had before they took unfinished texts. */
  withdrawUnfinished(): void {
    for (const [property, unfinished] of this.unfinished) {
      if (!this.isLeftBehind(property)) unfinished.withdraw(partsOf(this.object, property));
    }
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
    return !!records && !isMovingAlong() && !areSame(records, placesOf(this.object, property));
  }

  /** Returns whether the user has typed the text for another record than the one that the object shows now. */
  isStray(): boolean {
    return this.isTyped() && [...this.records.keys()].some((name) => this.isLeftBehind(name));
  }

  /**
   * Returns what tells a field that is about to replace this one which text to go on with. There is none if it shows
   * another record or another value.
   */
  handOver(): (successor: FieldText) => string | undefined {
    const { stored, shown } = this;
    const records = this.records.get("value");
    return (successor) =>
      successor.stored === stored && areSame(records, placesOf(successor.object, "value")) ? shown : undefined;
  }
}

export const findFieldText = (object: ManagedObject, property: string): FieldText | undefined =>
  texts.get(object)?.get(property);

export const fieldTextOf = (object: ManagedObject, property: string): FieldText =>
  findFieldText(object, property) ?? new FieldText(object, [property]);

/** Lets the object's texts follow it to the record or place to which it has just moved. */
export function moveTexts(object: ManagedObject): void {
  const known = texts.get(object);
  if (known) for (const text of new Set(known.values())) text.followMove();
}

/** Has the fields show their models' values in place of the open texts concerned. */
function dropTexts(isConcerned: (text: FieldText, property: string) => boolean): void {
  for (const object of objectsWithOpenEntries()) {
    for (const [property, text] of texts.get(object) ?? []) {
      if (!isConcerned(text, property)) continue;
      text.close();
      findPropertyBindingInfo(object, property)?.modelChangeHandler?.();
    }
  }
}

/** Drops what a model has not got, because it has just given up its changes. */
export function dropEnteredTexts(model: Model, isConcerned: (binding: PropertyBinding) => boolean = () => true): void {
  const isOnModel = (part: PropertyBinding) => part.getModel() === model && isConcerned(part);
  dropTexts((text, property) => partsOf(text.object, property).some(isOnModel));
}

/** Drops what is being typed inside an object. */
export const dropTextsIn = (root: ManagedObject): void =>
  dropTexts(({ object }) => withAncestors(object).includes(root));

/**
 * Drops what was typed for records that have gone. An equal value in what has taken the place is not reported, and the text
 * would go along with that from now on.
 */
export function dropStrayTexts(): void {
  dropTexts((text) => {
    text.dropStray();
    return text.isStray();
  });
}

const areSame = (records: RecordNote[] = [], places: Place[] = []): boolean =>
  records.every((isSame, index) => isSame(places[index]));

/** Notes the very object, or else the place of a plain value. */
function noteObject({ model, path }: Place): RecordNote {
  const record = path && model.getObject(path);
  return (present) =>
    isObject(record) ? !!present.path && model.getObject(present.path) === record : present.path === path;
}

/** Notes a record so that a fresh copy of it is recognised. */
function noteRecord({ model, path }: Place): RecordNote {
  const isSame = path === undefined ? undefined : model._noteRecord(path);
  return (present) =>
    isSame && present.path !== undefined ? isSame(present.model, present.path) : present.path === path;
}

/** Returns the live bindings behind a property. */
function partsOf(object: ManagedObject, property: string): PropertyBinding[] {
  const info = findPropertyBindingInfo(object, property);
  return info?.binding ? info.parts.map((_, index) => getPartBinding(info, index)!) : [];
}

/** Begins the name of a context in place of a member. */
const CONTEXT = ">";

/** Names the contexts that an object has. */
function listContexts(object: ManagedObject): string[] {
  const names = [];
  const { oBindingContexts: contexts } = object._getPropertiesToPropagate();
  for (const key in contexts) if (contexts[key]) names.push(CONTEXT + (toModelName(key) ?? ""));
  return names;
}

/**
 * Returns where the records around the parts of a bound property are, or the one whose list an aggregation shows, or that of
 * a context.
 */
function placesOf(object: ManagedObject, name: string): Place[] | undefined {
  if (name.startsWith(CONTEXT)) {
    const modelName = name.slice(CONTEXT.length) || undefined;
    return [{ model: object.getModel(modelName)!, path: object.getBindingContext(modelName)?.getPath() }];
  }
  const info = object.mBindingInfos[name];
  if (!info?.binding) return undefined;
  if (!isAggregationBinding(info)) return partsOf(object, name).map(placeOf);
  return info.binding.isRelative() ? [placeOf(info.binding)] : undefined;
}

function placeOf(binding: Binding): Place {
  const path = binding.getPath();
  return {
    model: binding.getModel(),
    path: binding.isRelative() ? binding.getContext()?.getPath() : path.slice(0, path.lastIndexOf("/")) || "/",
  };
}
