/*
 * Turns the XML elements of annotation values into texts, lists and maps. The reader tries one
 * shape after another, from records to general expressions, and calls itself for the elements
 * inside, so the result nests much as the document does. Element and attribute names mostly become
 * the keys. The alias map is only read here; it may be filled after the reader is made, but must
 * be complete before the first value is read.
 */
import { log } from "../../../kit/log";
import { getOwn } from "../../../kit/objects";
import { type AnnotationMap, type AnnotationValue, isMap, put } from "./maps";
import { attributeOf, type Selector } from "./selection";

/** The namespace of each alias, in the order of their definition. */
export type Aliases = Record<string, string>;

/** The elements whose text may hold aliases. */
const mAliasNodeWhitelist = new Set(["EnumMember", "Path", "PropertyPath", "NavigationPropertyPath", "AnnotationPath"]);

/** The elements whose value is their text. */
const mTextNodeWhitelist = new Set([
  "Binary",
  "Bool",
  "Date",
  "DateTimeOffset",
  "Decimal",
  "Duration",
  "Float",
  "Guid",
  "Int",
  "String",
  "TimeOfDay",
  "LabeledElementReference",
  ...mAliasNodeWhitelist,
]);

/** The elements whose children become a list. */
const mMultipleArgumentDynamicExpressions = new Set([
  "And",
  "Or",
  "Eq",
  "Ne",
  "Gt",
  "Ge",
  "Lt",
  "Le",
  "If",
  "Collection",
]);

/** The attributes that say where a value belongs, and so are no part of it. */
const PLACING_ATTRIBUTES = ["Property", "Term", "Qualifier"];

const NAME_CHARACTER = /[\p{L}\p{M}\p{N}_]/u;

/** Puts its namespace in the place of the first alias that begins a name in the text. */
export function replaceWithAlias(text: string, aliases: Aliases): string {
  for (const [alias, namespace] of Object.entries(aliases)) {
    const start = text.includes(`.${alias}.`) ? -1 : findAtStartOfName(text, `${alias}.`);
    if (start >= 0) return text.slice(0, start) + namespace + text.slice(start + alias.length);
  }
  return text;
}

function findAtStartOfName(text: string, prefix: string): number {
  let start = text.indexOf(prefix);
  // Passes over hits inside a longer name: for "UI.", the text "MyUI.X UI.Y" gives 7, not 2.
  // Without a hit the result is -1.
  while (start > 0 && NAME_CHARACTER.test(text[start - 1])) start = text.indexOf(prefix, start + 1);
  return start;
}

export function readAttributes(element: Element, aliases: Aliases): AnnotationMap {
  const map: AnnotationMap = {};
  for (const { name, value } of Array.from(element.attributes)) {
    if (!PLACING_ATTRIBUTES.includes(name)) put(map, name, replaceWithAlias(value, aliases));
  }
  return map;
}

/** Turns the elements of one annotation document into values. What it does not expect, it leaves out. */
export class ValueReader {
  private readonly _oSelector: Selector;
  private readonly _mAliases: Aliases;

  constructor(selector: Selector, aliases: Aliases = {}) {
    this._oSelector = selector;
    this._mAliases = aliases;
  }

  /** Returns the value of an annotation, of a record's property, or of an expression. */
  readValue(element: Element): AnnotationValue {
    if (!element.hasChildNodes()) return readAttributes(element, this._mAliases);
    // The order matters: the first reader that finds its shape decides, and other children are
    // then ignored. Each returns undefined to pass the element on.
    return (
      this._readRecords(element) ??
      this._readAddress(element, "UrlRef") ??
      this._readAddress(element, "Url") ??
      this._readPathCollection(element) ??
      this._readExpression(element)
    );
  }

  readRecord(record: Element): AnnotationValue {
    const properties = this._oSelector.select("./d:PropertyValue", record);
    // A record without properties is read like any other element, so it may also yield a list.
    if (properties.length === 0) return this.readValue(record);

    // Nested annotations go in first, so a property with the same key replaces them.
    const map = this._readNestedAnnotations(record);
    for (const property of properties) {
      // An Apply decides the property's value alone; of several, the last counts.
      const apply = this._oSelector.select("./d:Apply", property).at(-1);
      put(map, attributeOf(property, "Property"), apply ? { Apply: this.readApply(apply) } : this.readValue(property));
    }
    return map;
  }

  readApply(apply: Element): AnnotationMap {
    const parameters = this._oSelector.select("./d:*", apply).map((parameter): AnnotationMap => {
      const { nodeName } = parameter;
      // A String "a" gives { Type: "String", Value: "a" }. A LabeledElement gives its Name, with a
      // map such as { String: "a" } as Value.
      if (nodeName !== "LabeledElement") return { Type: nodeName, Value: this._readOperand(parameter) };
      return { Name: attributeOf(parameter, "Name"), Value: this.readSimpleValue(parameter) };
    });
    return { Name: attributeOf(apply, "Function"), Parameters: parameters };
  }

  /** Returns the String, Path and Apply children of an element. */
  readSimpleValue(element: Element): AnnotationMap {
    const children = this._oSelector.select("./d:String | ./d:Path | ./d:Apply", element);
    return Object.fromEntries(children.map((child) => [child.nodeName, this._readOperand(child)]));
  }

  private _readOperand(element: Element): AnnotationValue {
    // The text stays as written: no alias is replaced and no blank trimmed, unlike in _readText.
    return element.nodeName === "Apply" ? this.readApply(element) : this._oSelector.textOf(element);
  }

  private _readRecords(element: Element): AnnotationValue | undefined {
    const records = this._oSelector.select(
      "./d:Record | ./d:Collection/d:Record | ./d:Collection/d:If/d:Record",
      element,
    );
    if (records.length === 0) return undefined;

    const values = records.map((record) => {
      const value = this.readRecord(record);
      const type = record.getAttribute("Type");
      // Only a map can carry the type; a list has no place for it.
      if (type && isMap(value)) value.RecordType = this._resolve(type);
      return value;
    });
    return this._beginsList(records[0]) ? values : values[0];
  }

  private _beginsList(record: Element): boolean {
    const parentName = record.parentNode?.nodeName;
    // A single record in a Collection or If still makes a list of one. Elsewhere, the first record
    // makes a list only if another element follows it.
    if (parentName === "Collection" || parentName === "If") return true;
    return this._oSelector.select("./following-sibling::*[1]", record).length > 0;
  }

  private _readAddress(element: Element, name: "UrlRef" | "Url"): AnnotationMap | undefined {
    const address = this._oSelector.select(`./d:${name}`, element).at(-1);
    return address && { [name]: this.readSimpleValue(address) };
  }

  private _readPathCollection(element: Element): AnnotationValue[] | undefined {
    const paths = this._oSelector.select("./d:Collection/d:AnnotationPath | ./d:Collection/d:PropertyPath", element);
    if (paths.length === 0) return undefined;
    return paths.map((path) => ({ [path.nodeName]: this._resolve(this._oSelector.textOf(path)) }));
  }

  private _readExpression(element: Element): AnnotationValue {
    const children = this._oSelector.select("./d:*", element);
    if (children.length === 0 && mTextNodeWhitelist.has(element.nodeName)) return this._readText(element);

    const operands = children.filter((child) => child.nodeName !== "Annotation");
    // These operands become a list of small maps: an Eq of Path "a" and String "b" gives [{ Path:
    // "a" }, { String: "b" }].
    if (operands.length > 0 && mMultipleArgumentDynamicExpressions.has(element.nodeName)) {
      return operands.map((operand) => this._addOperand({}, operand));
    }
    // On equal keys, nested annotations replace attributes, and operands replace both.
    const map = { ...readAttributes(element, this._mAliases), ...this._readNestedAnnotations(element) };
    for (const operand of operands) this._addOperand(map, operand);
    return map;
  }

  private _addOperand(map: AnnotationMap, operand: Element): AnnotationMap {
    const name = operand.nodeName;
    if (getOwn(map, name)) {
      log.warning(`Annotation contained multiple ${name} values. Only the last one will be stored`);
    }
    put(map, name, this.readValue(operand));
    return map;
  }

  /** Reads the annotations inside an element, but only those that give their value by attributes. */
  private _readNestedAnnotations(element: Element): AnnotationMap {
    const map: AnnotationMap = {};
    for (const annotation of this._oSelector.select("./d:Annotation[not(node())]", element)) {
      put(map, this._resolve(attributeOf(annotation, "Term")), readAttributes(annotation, this._mAliases));
    }
    return map;
  }

  private _readText(element: Element): string {
    const text = this._oSelector.textOf(element);
    // A String keeps its blanks and anything that looks like an alias, since it is free text.
    if (element.nodeName === "String") return text;
    return trimSingleLine(mAliasNodeWhitelist.has(element.nodeName) ? this._resolve(text) : text);
  }

  private _resolve(text: string): string {
    return replaceWithAlias(text, this._mAliases);
  }
}

/** Trims a text, unless it has several lines. */
function trimSingleLine(text: string): string {
  // The lookbehind lets a match at the end start only where a run of blanks begins, which spares
  // repeated attempts within long runs. "\n Name \n" becomes "Name", but "a\nb " comes back
  // unchanged, with its last blank.
  const trimmed = text.replace(/^[ \t\n\r]+|(?<![ \t\n\r])[ \t\n\r]+$/g, "");
  return /[\n\r\u2028\u2029]/.test(trimmed) ? text : trimmed;
}
