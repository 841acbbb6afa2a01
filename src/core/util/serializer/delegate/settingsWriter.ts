import { isAggregationBinding } from "../../../../base/managed/bindingInfo";
import { toModelName } from "../../../../base/managed/modelNames";
import ManagedObject, { type ObjectBindingSpec } from "../../../../base/ManagedObject";
import type { AggregationInfo, PropertyInfo } from "../../../../base/ManagedObjectMetadata";
import { encodeHTML } from "../../../../kit/encoders";
import { equal, isPlainObject } from "../../../../kit/objects";
import type Element from "../../../Element";
import type { NamedHandler } from "../../../mvc/eventHandlers";
import { writeAggregationBinding, writeObjectBinding, writePropertyBinding } from "./bindingStrings";
import { type ControlIdCallback, LocalIds } from "./localIds";

export type { ControlIdCallback };

/** Gives the name under which a handler is written; nothing leaves it out. By default the name that a view gave it. */
export type HandlerNameCallback = (
  handler: NamedHandler,
  eventId: string,
  control: ManagedObject,
) => string | undefined;

/** A setting without a text is not written. */
type Setting = [name: string, text: string | undefined];

/** The classes by which a navigation container shows and hides its pages; it gives them anew. */
const PAGE_STATE_CLASS = /^qelMNavItem/;
/** A definition takes one object binding under each of these names. */
const OBJECT_BINDING_NAMES = ["objectBindings", "binding"];

/** Writes the settings of the controls of one tree as attributes, whose values the XML and the HTML view read alike. */
export class SettingsWriter {
  private ids?: LocalIds;

  constructor(
    private readonly toAttributeName: (settingName: string) => string,
    private readonly getControlId?: ControlIdCallback,
    private readonly getHandlerName: HandlerNameCallback = (handler) => handler._qelui_handlerName,
  ) {}

  /** The attributes, each with a blank before it. */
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

  /** A definition has room for one handler: the first that has a name. */
  private describeEvent(control: ManagedObject, eventId: string): Setting {
    const listeners = control.mEventRegistry[eventId] ?? [];
    return [eventId, listeners.map(({ fFunction }) => this.getHandlerName(fFunction, eventId, control)).find(Boolean)];
  }
}

function writeStyleClasses(control: ManagedObject & Pick<Element, "aCustomStyleClasses">): string | undefined {
  const { aCustomStyleClasses = [] } = control;
  return aCustomStyleClasses.filter((name) => !PAGE_STATE_CLASS.test(name)).join(" ") || undefined;
}

/** A context of the control's own, such as a factory's entry has, is written as an object binding too. */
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

/** A binding that cannot be written gives way to its present value. */
function describeProperty(control: ManagedObject, property: PropertyInfo): Setting {
  const { name } = property;
  const value = control.getProperty(name);
  const isImplied = equal(value, property.getDefaultValue()) || mirrorsAssociation(control, name);
  return [name, writeBinding(control, name) ?? (isImplied ? undefined : writeValue(value, property.type))];
}

/** A property such as `selectedItemId` holds a global id, where its association is written with the local one. */
function mirrorsAssociation(control: ManagedObject, name: string): boolean {
  return name.endsWith("Id") && !!control.mAssociations[name.slice(0, -"Id".length)];
}

/** Besides a binding, only a plain value such as a tooltip's text belongs in an attribute. */
function describeAggregation(control: ManagedObject, { name, altTypes }: AggregationInfo): Setting {
  return [name, writeBinding(control, name) ?? (altTypes && writeValue(control.getAggregation(name), altTypes[0]))];
}

function describeAssociation(control: ManagedObject, name: string, ids: LocalIds): Setting {
  const targets = [control.getAssociation<string | string[]>(name) || []].flat().filter((id) => !ids.isLeftOut(id));
  return [name, targets.map((id) => ids.ofTarget(id)).join(" ") || undefined];
}

/** An aggregation that a factory fills is written with its entries, and so without its binding. */
function writeBinding(control: ManagedObject, name: string): string | undefined {
  const info = control.getBindingInfo(name);
  if (!info) return undefined;
  if (!isAggregationBinding(info)) return writePropertyBinding(info);
  return info.template && writeAggregationBinding(info);
}

/** Nothing for a value that has no text which a view could read, such as a date or a function. */
function writeValue(value: unknown, typeName: string): string | undefined {
  const { escape } = ManagedObject.bindingParser;
  if (typeName === "object") {
    return isPlainObject(value) || Array.isArray(value) ? escape(JSON.stringify(value)) : undefined;
  }
  const isList = Array.isArray(value) && typeName.endsWith("[]");
  return isList || ["string", "number", "boolean"].includes(typeof value) ? escape(String(value)) : undefined;
}
