import { isAggregationBinding } from "../../../../base/managed/bindingInfo";
import { toModelName } from "../../../../base/managed/modelNames";
import ManagedObject, { type ObjectBindingSpec } from "../../../../base/ManagedObject";
import type { AggregationInfo, PropertyInfo } from "../../../../base/ManagedObjectMetadata";
import { encodeHTML } from "../../../../kit/encoders";
import { equal, isPlainObject } from "../../../../kit/objects";
import type ComponentContainer from "../../../component/ComponentContainer";
import type Element from "../../../Element";
import type { NamedHandler } from "../../../mvc/eventHandlers";
import { writeAggregationBinding, writeObjectBinding, writePropertyBinding } from "./bindingStrings";
import { type ControlIdCallback, LocalIds } from "./localIds";

export type { ControlIdCallback };

/**
 * Returns the name under which a handler is written; undefined leaves it out. By default it is the name that a view
 * gave it.
 */
export type HandlerNameCallback = (
  handler: NamedHandler,
  eventId: string,
  control: ManagedObject,
) => string | undefined;

/** The name and text of an attribute. One without a text is not written. */
type Setting = [name: string, text: string | undefined];

/**
 * The classes by which a navigation container shows and hides its pages. They are not written, as it sets them itself.
 */
const PAGE_STATE_CLASS = /^qelMNavItem/;
/** The attributes that can each hold one object binding. */
const OBJECT_BINDING_NAMES = ["objectBindings", "binding"];

/** Writes the settings of the controls of one tree as attributes, whose values the XML and the HTML view read alike. */
export class SettingsWriter {
  private ids?: LocalIds;

  constructor(
    private readonly toAttributeName: (settingName: string) => string,
    private readonly getControlId?: ControlIdCallback,
    private readonly getHandlerName: HandlerNameCallback = (handler) => handler._qelui_handlerName,
  ) {}

  /** Returns a control's attributes, each with a blank before it. */
  write(control: ManagedObject): string {
    // The first control of a walk sits directly in the view.
    const ids = (this.ids ??= new LocalIds(control.getParent() ?? control, this.getControlId));
    const metadata = control.getMetadata();
    const settings: Setting[] = [
      ["id", ids.of(control)],
      ["class", writeStyleClasses(control)],
      ...describeObjectBindings(control),
      ...Object.values(metadata.getAllProperties()).map((property) => describeProperty(control, property)),
      ...Object.values(metadata.getAllAggregations()).map((aggregation) => describeAggregation(control, aggregation)),
      ...Object.keys(metadata.getAllAssociations()).map((name) => describeAssociation(control, name, ids)),
      ...Object.keys(metadata.getAllEvents()).map((eventId) => this.describeEvent(control, eventId)),
    ];
    return settings
      .map(([name, text]) => (text === undefined ? "" : ` ${this.toAttributeName(name)}="${encodeHTML(text)}"`))
      .join("");
  }

  /** Describes an event by the first of its handlers that has a name, since a definition has room for only one. */
  private describeEvent(control: ManagedObject, eventId: string): Setting {
    const listeners = control.mEventRegistry[eventId] ?? [];
    return [eventId, listeners.map(({ fFunction }) => this.getHandlerName(fFunction, eventId, control)).find(Boolean)];
  }
}

function writeStyleClasses(control: ManagedObject & Pick<Element, "aCustomStyleClasses">): string | undefined {
  // A definition gives several as one text, and a parent may add some of them again.
  const names = new Set(control.aCustomStyleClasses?.flatMap((text) => text.match(/\S+/g) ?? []));
  return [...names].filter((name) => !PAGE_STATE_CLASS.test(name)).join(" ") || undefined;
}

/**
 * Describes a control's object bindings. A context of its own, such as a factory's entry has, is written as one too.
 */
function describeObjectBindings(control: ManagedObject): Setting[] {
  const byModel = new Map<string, ObjectBindingSpec>();
  for (const [key, context] of Object.entries(control.oBindingContexts)) {
    if (context) byModel.set(key, { model: toModelName(key), path: context.getPath() });
  }
  for (const [key, info] of Object.entries(control.mBoundObjects)) {
    if (!info) continue;
    byModel.set(key, { model: toModelName(key), path: info.sBindingPath, parameters: info.mBindingParameters });
  }
  const specs = [...byModel.values()];
  return OBJECT_BINDING_NAMES.map((name, index) => [name, specs[index] && writeObjectBinding(specs[index])]);
}

/** Describes a property by its binding or, if that cannot be written, by its present value. */
function describeProperty(control: ManagedObject, property: PropertyInfo): Setting {
  const { name } = property;
  const value = control.getProperty(name);
  const isImplied = equal(value, property.getDefaultValue()) || mirrorsAssociation(control, name);
  return [name, writeBinding(control, name) ?? (isImplied ? undefined : writeValue(value, property.type))];
}

/**
 * Tells whether a property, such as `selectedItemId`, only repeats an association. It holds a global id, and so is not
 * written.
 */
function mirrorsAssociation(control: ManagedObject, name: string): boolean {
  return name.endsWith("Id") && !!control.mAssociations[name.slice(0, -"Id".length)];
}

/**
 * Describes an aggregation by its binding, or by a plain value such as a tooltip's text. Children are written
 * elsewhere.
 */
function describeAggregation(control: ManagedObject, { name, altTypes }: AggregationInfo): Setting {
  return [name, writeBinding(control, name) ?? (altTypes && writeValue(control.getAggregation(name), altTypes[0]))];
}

/** Describes an association, unless the control creates its target itself, as a container does with its component. */
function describeAssociation(
  control: ManagedObject & Partial<Pick<ComponentContainer, "_oOwnComponent">>,
  name: string,
  ids: LocalIds,
): Setting {
  const own = control._oOwnComponent?.getId();
  const targets = [control.getAssociation<string | string[]>(name) || []]
    .flat()
    .filter((id) => id !== own && !ids.isLeftOut(id));
  return [name, targets.map((id) => ids.ofTarget(id)).join(" ") || undefined];
}

/**
 * Returns the text of a setting's binding. Returns undefined for an aggregation that a factory fills, whose entries are
 * written instead.
 */
function writeBinding(control: ManagedObject, name: string): string | undefined {
  const info = control.getBindingInfo(name);
  if (!info) return undefined;
  if (!isAggregationBinding(info)) return writePropertyBinding(info);
  return info.template && writeAggregationBinding(info);
}

/** Returns a value as text, or undefined if a view could not read it back, as with a date or a function. */
function writeValue(value: unknown, typeName: string): string | undefined {
  const { escape } = ManagedObject.bindingParser;
  if (typeName === "object") {
    return isPlainObject(value) || Array.isArray(value) ? escape(JSON.stringify(value)) : undefined;
  }
  const isList = Array.isArray(value) && typeName.endsWith("[]");
  return isList || ["string", "number", "boolean"].includes(typeof value) ? escape(String(value)) : undefined;
}
