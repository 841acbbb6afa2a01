import { encodeHTML } from "../../kit/encoders";
import type Context from "../../model/Context";
import { type Argument, Deferred, type Tag, type TagCall } from "../../platform/templateEngine";
import type Control from "../Control";
import type Element from "../Element";
import type View from "../mvc/View";
import type { RenderWriter } from "../rendering/RenderManager";
import { acceptsClass } from "./dataStyles";
import DOMAttribute from "./DOMAttribute";
import Template from "./Template";
import type TemplateControl from "./TemplateControl";

/** By model name: the whole path, with that name, of the entry that the innermost list on that model is at. */
type EntryPaths = ReadonlyMap<string | undefined, string>;

type Call = TagCall<EntryPaths>;

/** Creates the tags of the default kind of template, for one rendering of one control. */
export function createTags(rm: RenderWriter, host: TemplateControl, view?: View): Record<string, Tag<EntryPaths>> {
  let nestedCount = 0;

  /**
   * Takes the `id` argument, or makes up an id. That is the same in the next rendering, so the focus stays on its
   * control.
   */
  function takeId(named: Call["named"]): string {
    return String(take(named, "id")?.value ?? `${host.getId()}-nested${nestedCount++}`);
  }

  function show(nested: Control, entries: EntryPaths): Deferred {
    for (const path of entries.values()) nested.bindElement(path);
    return new Deferred(() => rm.renderControl(nested));
  }

  return {
    modelValue: ({ subject, state }) => host.bindProp(resolve(subject, state)),

    modelList(call) {
      const listPath = host.calculatePath(resolve(call.subject, call.state));
      host.bindList(listPath);
      const { path, model } = Template.parsePath(listPath);
      return renderEntries(call, model, host.getModel(model)?._getEntryContexts(path) ?? []);
    },

    control({ subject, named, state }) {
      const id = takeId(named);
      const styleClass = takeClass(named, host);
      const settings = { ...literalsOf(named), qelUiType: subject, id, class: styleClass };
      return show(applyData(host.createControl(settings, undefined, false, view), named), state);
    },

    element({ subject, named, state }) {
      const id = takeId(named);
      const text = only("text", take(named, "text"));
      const element = host.createDOMElement({ ...literalsOf(text), id: view?.createId(id) ?? id });
      applyData(element, text).setTag(subject || null);
      for (const [name, argument] of named) {
        const value = only("value", argument);
        const attribute = applyData(new DOMAttribute(literalsOf(value)), value).setName(name);
        attribute._bFromContext = !argument.isLiteral;
        element.addAttribute(attribute);
      }
      return show(element, state);
    },

    controlData({ named }) {
      const styleClass = takeClass(named, host);
      return new Deferred(() => writeControlData(rm, host, styleClass));
    },
  };
}

/** Joins a relative path with the entry of the enclosing list; the empty path is that entry itself. */
function resolve(fullPath: string, entries: EntryPaths): string {
  const { path, model } = Template.parsePath(fullPath);
  const entryPath = entries.get(model);
  if (!entryPath || path.startsWith("/")) return fullPath;
  return path ? `${entryPath}/${path}` : entryPath;
}

function renderEntries(call: Call, model: string | undefined, entries: Context[]): string {
  if (entries.length === 0) return call.renderAlternative();
  const atEntry = (path: string) => new Map(call.state).set(model, model ? `${model}>${path}` : path);
  return entries.map((entry) => call.renderBlock(entry.getObject(), atEntry(entry.getPath()))).join("");
}

/** Writes the root element's id and classes. An inline control gets no id here, since the page's own element has it. */
function writeControlData(rm: RenderWriter, host: TemplateControl, styleClass: string): void {
  if (!host.isInline()) rm.writeControlData(host);
  rm.addClass(encodeHTML(styleClass)).writeClasses();
}

function take(named: Call["named"], name: string): Argument | undefined {
  const argument = named.get(name);
  named.delete(name);
  return argument;
}

/** Takes the `class` argument. Classes of the framework count only if the template itself names them. */
function takeClass(named: Call["named"], host: TemplateControl): string {
  const { value = "", isLiteral } = take(named, "class") ?? {};
  const names = String(value).split(/\s+/);
  return (isLiteral ? names : names.filter((name) => acceptsClass(name, name, host))).join(" ");
}

function only(name: string, argument: Argument | undefined): Call["named"] {
  return new Map(argument ? [[name, argument]] : []);
}

function literalsOf(named: Call["named"]): Record<string, unknown> {
  return Object.fromEntries(
    [...named].filter(([, { isLiteral }]) => isLiteral).map(([name, { value }]) => [name, value]),
  );
}

/** Applies the arguments that come from data through the setters, so that braces in them are not read as bindings. */
function applyData<Target extends Element>(target: Target, named: Call["named"]): Target {
  for (const [name, { value, isLiteral }] of named) if (!isLiteral) target.prop(name, value);
  return target;
}
