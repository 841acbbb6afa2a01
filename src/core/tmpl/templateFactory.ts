import { getCore } from "../../kit/core";
import { domById } from "../../kit/dom";
import { sjax } from "../../kit/http";
import { uid } from "../../kit/uid";
import { requireClass } from "../runtime/lazyStubs";
import type Template from "./Template";
import { DEFAULT_TEMPLATE, supportedTypes } from "./templateTypes";

export interface TemplateConfig {
  /** The template's id, and that of its element in the page. */
  id?: string;
  /** The element that holds the text. */
  domref?: HTMLElement;
  type?: string;
  /** The URL of a template file, in place of an element. */
  src?: string;
  /** The dotted name of a control class to declare from the template. */
  control?: string;
  /** The data for a definition that is rendered where it stands. */
  context?: object;
  /** The dotted name of the template class, in place of the one that is registered for the type. */
  _class?: string;
}

interface Definition extends Pick<TemplateConfig, "id" | "control" | "_class"> {
  type: string;
  content: string;
  controllerName?: string;
}

const FILE_HEADER = /^<!--\sVantel:Template\stype=([a-z/-]*)\s(?:controller=([a-zA-Z.]*)\s)?-->/;

/**
 * Returns the template for an id, an element or a configuration; without an argument, those of the whole page
 * (`qel.ui.template`). A definition that stands in the body, and not in a script element, is rendered into its own
 * element.
 */
export function createTemplate(): Template[];
export function createTemplate(source: string | HTMLElement | TemplateConfig): Template;
export function createTemplate(source?: string | HTMLElement | TemplateConfig): Template | Template[] {
  if (!source) return scanPage();
  if (typeof source === "string") return fromPage({ id: source });
  if ("nodeType" in source) return fromPage({ id: source.id, domref: source });
  return typeof source.src === "string" ? construct(loadDefinition(source.src, source)) : fromPage(source);
}

function scanPage(): Template[] {
  return Object.entries(supportedTypes).flatMap(([type, _class]) =>
    findDefinitions(type).map((domref) => fromPage({ id: domref.id, domref, type, _class })),
  );
}

function findDefinitions(type: string): HTMLElement[] {
  return Array.from(document.querySelectorAll<HTMLElement>("script[type], [data-type]")).filter(
    (element) => element.dataset.type === type || (isScript(element) && element.getAttribute("type") === type),
  );
}

function loadDefinition(url: string, config: TemplateConfig): Definition {
  const result = sjax({ url, dataType: "text" });
  if (!result.success) throw new Error(`The template could not be loaded from ${url}!`, { cause: result.error });

  const [header = "", type = config.type ?? DEFAULT_TEMPLATE, controllerName] = FILE_HEADER.exec(result.data) ?? [];
  return { ...config, type, controllerName, content: result.data.slice(header.length) };
}

function fromPage(config: TemplateConfig): Template {
  const element = config.domref ?? domById(config.id);
  let id = config.id || element?.id || "";
  const registered = id && getCore().getTemplate(id);
  if (registered) return registered;
  if (!element) throw new Error(`DOM element for the Template with the id "${id}" not found!`);

  const isInline = !isScript(element) && document.body.contains(element);
  // A control finds its element by the id that they share.
  if (isInline && !id) id = element.id = uid();
  const template = construct({
    id,
    type: element.getAttribute("type") || (config.type ?? DEFAULT_TEMPLATE),
    control: element.dataset.control || config.control,
    content: element.innerHTML,
    _class: config._class,
  });
  if (isInline) template.placeAt(id, config.context, undefined, true);
  return template;
}

function construct({ id, type, content, control, controllerName, _class }: Definition): Template {
  const className = _class || supportedTypes[type];
  if (!className) throw new Error(`The type "${type}" is not supported.`);
  const TemplateClass = requireClass<typeof Template>(className);
  if (!TemplateClass) throw new Error(`The module of ${className} does not define that class.`);

  const template = new TemplateClass({ id, content });
  if (control) template.declareControl(control);
  if (controllerName) template._sControllerName = controllerName;
  return template;
}

function isScript(element: HTMLElement): boolean {
  return element.localName === "script";
}
