/*
 * Builds the page content for the selected element from plain records, either its editable
 * settings or its bindings and contexts. The two exported views return content and keep no state.
 * Whatever the user does goes out through the DetailActions passed in, with names and texts as
 * arguments. Parts that do not apply are written as false or undefined among the content.
 */
import { isObject } from "../../../../kit/objects";
import { type Content, label, link, onChange, onClick, option, row, table, tag } from "../../markup";
import type { BindingInfos, BindingRecord, ContextRecord, ModelRecord, PartRecord } from "./bindingRecords";
import type { ClassRecord, SettingRecord } from "./propertyRecords";

/** What the developer can do with the selected element. */
export interface DetailActions {
  /**
   * The text is the raw input. It is parsed on the application's side, where the setting's type is
   * known.
   */
  change(name: string, text: string): void;
  setBreakpoint(method: string, active: boolean): void;
  refreshBinding(name: string): void;
  select(id: string): void;
}

const detailTable = (rows: Content) => table(rows, "qelUiSupportControlProperties");

const linkTo = (text: string, act: () => void) => onClick(link(undefined, text), act);

/**
 * The kind of field follows from the record: a checkbox for a boolean, a list for an enumeration
 * and a text field for the rest. Each reports its new value as text, so a ticked box sends "true".
 */
function editor({ name, type, value, enumValues }: SettingRecord, { change }: DetailActions): HTMLElement {
  const named = { "aria-label": name, "data-name": name };
  const field = { ...named, class: "qelUiSupportTxtFld" };
  if (type === "boolean") {
    const box = tag("input", { ...named, type: "checkbox", checked: value === true });
    return onChange(box, () => change(name, String(box.checked)));
  }
  if (enumValues) {
    const options = Object.entries(enumValues).map(([key, member]) => option(key, String(member), String(value)));
    // The blank option stands for a value that is not set. Without it the browser would show the
    // first member as if it were chosen.
    return onChange(tag("select", field, value == null && tag("option"), options), (list) => change(name, list.value));
  }

  // Objects are shown as JSON and cannot be edited, so { a: 1 } appears as {"a":1}. Array types
  // are exempt unless the type is plain "object": a "string[]" with the values a and b appears as
  // "a,b" and stays editable.
  const isComplex = type === "object" || (isObject(value) && !type.endsWith("[]"));
  const text = isComplex && value != null ? JSON.stringify(value) : String(value ?? "");
  return onChange(tag("input", { ...field, value: text, readonly: isComplex }), (input) => change(name, input.value));
}

function breakpointBox(kind: "get" | "set", method: string, checked: boolean, actions: DetailActions): HTMLElement {
  const box = tag("input", { type: "checkbox", checked, "aria-label": `Break on ${method}` });
  // The handler reads the box after the change, so it passes on the new state.
  onChange(box, () => actions.setBreakpoint(method, box.checked));
  return tag("label", { class: `methodLabel ${kind}`, title: `Break on ${method}` }, box, kind);
}

function settingRow(setting: SettingRecord, actions: DetailActions): HTMLElement {
  // Both boxes carry the accessor's real method name, since a breakpoint is set on a method and
  // not on a setting.
  const breakpoints = tag(
    "span",
    { class: "qelUiSupportControlMethods" },
    breakpointBox("get", setting._sGetter, setting.bp_sGetter, actions),
    breakpointBox("set", setting._sMutator, setting.bp_sMutator, actions),
  );
  const name = [label(setting.name), setting.isBound && tag("span", { class: "qelUiSupportBadge" }, "bound")];
  return row([name, editor(setting, actions), breakpoints]);
}

export function propertyView(classes: ClassRecord[], actions: DetailActions): Content {
  const sections = classes.flatMap(({ control, properties, aggregations }) => {
    // Properties and aggregations share one table. A class without either is left out together
    // with its heading.
    const rows = [...properties, ...aggregations].map((setting) => settingRow(setting, actions));
    return rows.length > 0 ? [tag("h3", {}, control), detailTable(rows)] : [];
  });
  // This also covers a UI area, whose single record has no settings.
  return sections.length > 0 ? sections : tag("p", {}, "No properties");
}

/**
 * A row is dropped when its value is empty, so callers can list facts that may be missing. A path
 * is wrapped in an array, which counts as a value, so its row stays even when the path's text is
 * empty.
 */
const facts = (entries: Record<string, Content>) =>
  detailTable(Object.entries(entries).map(([title, value]) => !!value && row([label(title), value])));

const pathText = (path: string, invalid?: boolean): Content => [
  path,
  invalid && tag("span", { class: "qelUiSupportBadge qelUiSupportInvalid" }, "no value"),
];

function locationText(location: ModelRecord["location"] | ContextRecord["location"], actions: DetailActions): Content {
  if (!location) return undefined;
  // Only a holder has an id. Its link selects that element in the tree, while the core is no
  // element and is shown as plain text.
  return "id" in location ? linkTo(`${location.name} (${location.id})`, () => actions.select(location.id)) : "Core";
}

function partView({ path, absolutePath, invalidPath, mode, model }: PartRecord, actions: DetailActions): Content {
  // The path of a translated text is its key, which has a value without being resolved.
  const isKey = model.type === "qel.ui.model.resource.ResourceModel";
  // A part without a mode of its own shows the default mode of its model.
  return facts({
    Path: pathText(path, invalidPath && !isKey),
    "Absolute path": !isKey && absolutePath,
    Mode: mode ?? model.bindingMode,
    Model: model.name,
    "Model type": model.type,
    "Model set on": locationText(model.location, actions),
  });
}

function bindingSection({ name, type, bindings }: BindingRecord, actions: DetailActions): Content {
  // The link stands for the whole binding, so one click refreshes every part of a composite one.
  const refresh = linkTo("Refresh", () => actions.refreshBinding(name));
  // A missing type means that no live binding exists yet.
  return [
    tag("h3", {}, name, refresh),
    tag("p", {}, type ?? "Waiting for its model"),
    bindings.map((part) => partView(part, actions)),
  ];
}

function contextSection({ modelName, path, invalidPath, location }: ContextRecord, actions: DetailActions): Content {
  return [
    tag("h3", {}, "Context"),
    facts({ Model: modelName, Path: pathText(path, invalidPath), "Inherited from": locationText(location, actions) }),
  ];
}

export function bindingView({ bindings, contexts }: BindingInfos, actions: DetailActions): Content {
  // The contexts follow even when there are no bindings, as an element can have a context without
  // using it.
  return [
    bindings.length === 0 && tag("p", {}, "No bindings"),
    bindings.map((binding) => bindingSection(binding, actions)),
    contexts.map((context) => contextSection(context, actions)),
  ];
}
