/*
 * Writes the TypeScript interfaces of a managed class as text. The metadata block is unpacked by
 * `settingsIn` into uniform settings, and the SECTIONS table picks the function that turns each of
 * them into accessor signatures, a settings type and perhaps an event type. Names and type texts
 * come from TypeNames, and the inherited part is expressed by `extends` rather than by copying
 * members.
 */
import { guessSingular } from "../../src/base/metadata/names.ts";
import { charToUpperCase } from "../../src/kit/strings.ts";
import type { DeclaredClass } from "./collect.ts";
import type { TypeNames } from "./typeNames.ts";
import type { Value } from "./values.ts";

/** One entry of a section of a metadata block. */
export interface Setting {
  name: string;
  doc: string;
  type?: Value;
  /**
   * Reads one further key of the entry; undefined if the key is absent or the entry is just a type
   * name.
   */
  option(key: string): Value | undefined;
}

/** What one setting adds to the interfaces of its class. */
interface Members {
  /**
   * Signatures without their closing semicolon, which `writeManagedClass` adds.
   */
  accessors: string[];
  /** Its type in a settings record. */
  setting: string;
  /** The type of the event object. */
  event?: string;
}

/**
 * The order of the keys is the order of the members in the output. A function that returns
 * undefined keeps its setting out of all three interfaces.
 */
const SECTIONS: Record<string, (setting: Setting, types: TypeNames) => Members | undefined> = {
  specialSettings: specialSetting,
  properties: property,
  aggregations: aggregation,
  associations: association,
  events: event,
};

/** The three interfaces of a managed class: its accessors, its settings and its events. */
export function writeManagedClass(declared: DeclaredClass, types: TypeNames): string {
  // TypeScript compares types by structure, so this marker keeps two classes with the same members
  // from passing for each other.
  const accessors = [`readonly "is ${declared.name}": true;`];
  const settings: string[] = [];
  const events: string[] = [];

  for (const [section, describe] of Object.entries(SECTIONS)) {
    // Special settings count only below a managed base, so a class at the root of the hierarchy
    // does not offer them.
    if (section === "specialSettings" && !declared.base?.isManaged) continue;
    for (const entry of settingsIn(declared.block.members?.get(section))) {
      const members = describe(entry, types);
      if (!members) continue;
      const doc = entry.doc && `${entry.doc}\n`;
      accessors.push(...members.accessors.map((accessor) => `${doc}${accessor};`));
      // Quoting the name keeps the member valid even if it is not an identifier.
      settings.push(`${doc}${JSON.stringify(entry.name)}?: ${members.setting};`);
      if (members.event) events.push(`${doc}${JSON.stringify(entry.name)}: ${members.event};`);
    }
  }

  const name = (suffix: string) => types.identifier(declared.name, suffix);
  // `Self` stands for the class that is finally used, so that an inherited event setting still
  // names the right source.
  return [
    writeInterface(name("Accessors"), accessors),
    writeInterface(`${name("Settings")}<Self> extends ${inherited(declared, "Settings", types)}`, settings),
    writeInterface(`${name("Events")}<Self> extends ${inherited(declared, "Events", types)}`, events),
  ].join("\n");
}

export function writeInterface(head: string, members: string[]): string {
  // Each member starts with a line break before the indentation is applied, so the lines of a doc
  // comment move in together with the signature.
  return `interface ${head} {${members.map((member) => `\n${member}`.replaceAll("\n", "\n  ")).join("")}\n}`;
}

/** The base's interface, without what the class declares again. */
function inherited(declared: DeclaredClass, kind: "Settings" | "Events", types: TypeNames): string {
  const { base } = declared;
  if (!base?.isManaged) return `t.Root${kind}`;

  // An interface may not extend another with an incompatible member, so names declared again are
  // taken out of the base first. If the base has text and icon and the class repeats both, the
  // result is `Omit<Base<Self>, "text" | "icon">`. The whole ancestry is searched, as the base's
  // interface also carries what it inherited.
  const baseNames = new Set(ancestry(base).flatMap(settingNames));
  const redeclared = settingNames(declared).filter((name) => baseNames.has(name));
  const type = `${types.identifier(base.name, kind)}<Self>`;
  return redeclared.length > 0 ? `Omit<${type}, "${redeclared.join('" | "')}">` : type;
}

function ancestry(declared: DeclaredClass | undefined): DeclaredClass[] {
  return declared ? [declared, ...ancestry(declared.base)] : [];
}

function settingNames({ block }: DeclaredClass): string[] {
  return Object.keys(SECTIONS).flatMap((section) => [...(block.members?.get(section)?.members?.keys() ?? [])]);
}

/**
 * An entry may be written short, as `text: "string"`, or as an object with a `type` key; both give
 * the same `type`. A missing section gives an empty list.
 */
export function settingsIn(section: Value | undefined): Setting[] {
  return [...(section?.members ?? [])].map(([name, value]) => ({
    name,
    doc: value.doc ?? "",
    type: typeof value.literal === "string" ? value : value.members?.get("type"),
    option: (key) => value.members?.get(key),
  }));
}

/**
 * An explicit `singularName` wins over the guess, which is needed for irregular plurals.
 */
function singularOf({ name, option }: Setting): string {
  return charToUpperCase(String(option("singularName")?.literal ?? guessSingular(name)));
}

function bindingAccessors({ name, option }: Setting, kind: "Property" | "Aggregation"): string[] {
  if (!option("bindable")?.literal) return [];
  return [
    `bind${charToUpperCase(name)}(...binding: t.${kind}BindingArguments): this`,
    `unbind${charToUpperCase(name)}(keepValue?: boolean): this`,
  ];
}

const resultOf = ({ option }: Setting, usual: string) => (option("returnsNothing")?.literal ? "void" : usual);

function specialSetting({ type }: Setting, types: TypeNames): Members {
  return { accessors: [], setting: type ? types.object(type) : "unknown" };
}

function property(setting: Setting, types: TypeNames): Members {
  const Name = charToUpperCase(setting.name);
  const type = types.property(setting.type);
  const defaultValue = setting.option("defaultValue");
  // A default of null counts as no default. One that has no literal, because it could not be
  // evaluated, still counts as a default.
  const hasDefault = defaultValue && defaultValue.literal !== null;
  // Only the getter shows the absent value: if it is null for a string property, the getter
  // returns `string | null`, while the settings type stays at string.
  const absent = !hasDefault && types.absentValue(setting.type);
  return {
    accessors: [
      `get${Name}(): ${absent ? `${type} | ${absent}` : type}`,
      `set${Name}(value: ${type} | null | undefined): ${resultOf(setting, "this")}`,
      ...bindingAccessors(setting, "Property"),
    ],
    setting: `t.PropertySetting<${type}>`,
  };
}

function aggregation(setting: Setting, types: TypeNames): Members | undefined {
  if (setting.option("visibility")?.literal === "hidden") return undefined;
  const Name = charToUpperCase(setting.name);
  const altTypes = (setting.option("altTypes")?.items ?? []).map((altType) => types.property(altType));
  const child = [types.object(setting.type), ...altTypes].join(" | ");
  const common = [`destroy${Name}(): ${resultOf(setting, "this")}`, ...bindingAccessors(setting, "Aggregation")];

  // Aggregations hold many children unless `multiple` is literally false; associations below have
  // the opposite default.
  if (setting.option("multiple")?.literal === false) {
    return {
      accessors: [`get${Name}(): ${child} | null`, `set${Name}(child: ${child} | null | undefined): this`, ...common],
      setting: altTypes.length > 0 ? `t.PropertySetting<${child} | t.ChildRecord>` : `t.ChildSetting<${child}>`,
    };
  }

  const One = singularOf(setting);
  // The parentheses matter: `A | string[]` would be one A or an array of strings, not an array of
  // both.
  const list = altTypes.length > 0 ? `(${child})[]` : `${child}[]`;
  return {
    accessors: [
      `get${Name}(): ${list}`,
      `add${One}(child: ${child} | null | undefined): ${resultOf(setting, "this")}`,
      `insert${One}(child: ${child} | null | undefined, index: number): ${resultOf(setting, "this")}`,
      `indexOf${One}(child: ${child}): number`,
      `remove${One}(child: ${child} | string | number): ${resultOf(setting, `${child} | null`)}`,
      `removeAll${Name}(): ${resultOf(setting, list)}`,
      ...common,
    ],
    setting: `t.ChildrenSetting<${child}>`,
  };
}

function association(setting: Setting, types: TypeNames): Members {
  const Name = charToUpperCase(setting.name);
  const target = `${types.object(setting.type)} | string`;
  // `resolved` changes what the getter and the single remove return. Targets may be passed as
  // object or id either way, and removing all still gives ids.
  const answer = setting.option("resolved")?.literal ? types.object(setting.type) : "string";
  if (!setting.option("multiple")?.literal) {
    return {
      accessors: [`get${Name}(): ${answer} | null`, `set${Name}(target: ${target} | null | undefined): this`],
      setting: `${target} | null`,
    };
  }

  const One = singularOf(setting);
  return {
    accessors: [
      `get${Name}(): ${answer}[]`,
      `add${One}(target: ${target}): this`,
      `remove${One}(target: ${target} | number): ${answer} | null`,
      `removeAll${Name}(): string[]`,
    ],
    setting: `${target} | readonly (${target})[] | null`,
  };
}

function event(setting: Setting, types: TypeNames): Members {
  const Name = charToUpperCase(setting.name);
  // Parameters have the same shape as settings, so `settingsIn` reads them too. An event without
  // parameters gets the type `{ }`.
  const entries = settingsIn(setting.option("parameters")).map(
    ({ name, doc, type }) => `${doc} ${JSON.stringify(name)}: ${type ? types.object(type) : "unknown"};`,
  );
  const parameters = `{${entries.join(" ")} }`;
  const result = setting.option("allowPreventDefault")?.literal ? "boolean" : "this";
  // The accessors can say `this` for the event's source. In a settings record `this` would mean
  // the record, hence `Self` there.
  return {
    accessors: [
      `attach${Name}(...registration: t.AttachArguments<t.Event<${parameters}, this>>): this`,
      `detach${Name}(handler: t.EventHandler<never>, listener?: object | null): this`,
      `fire${Name}(parameters?: Partial<${parameters}>, preventable?: boolean, bubbles?: boolean): ${result}`,
    ],
    setting: `t.EventSetting<t.Event<${parameters}, Self>>`,
    event: `t.Event<${parameters}, Self>`,
  };
}
