import BindingParser from "../../base/BindingParser";
import { declareClass, isA, published } from "../../base/classes";
import { extractModelName } from "../../base/managed/bindingInfo";
import ManagedObject, { type BindingSpec } from "../../base/ManagedObject";
import type { MetadataBlock } from "../../base/metadata/declarations";
import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import { domById } from "../../kit/dom";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { setObject } from "../../kit/objects";
import { $ } from "../../platform/dom";
import type { Placement, PlacementTarget } from "../control/placement";
import type View from "../mvc/View";
import RenderManager from "../rendering/RenderManager";
import type { default as TemplateControl, TemplateRenderer } from "./TemplateControl";
import { createTemplate } from "./templateFactory";
import { DEFAULT_TEMPLATE, supportedTypes } from "./templateTypes";

/** The metadata of a control class that is declared from a template. */
export interface TemplateMetadata extends MetadataBlock {
  /** Whether the template writes the control's root element itself. */
  _hasControlData?: boolean;
}

export default interface Template {
  /** Tells whether declarative markup in the output is to be compiled. A template class may add this method. */
  getDeclarativeSupport?(): boolean;
}

/**
 * A user interface written as text. A subclass for each template language turns the text into controls: anonymous ones,
 * or a class of its own. `qel.ui.template` finds and creates templates.
 */
@published
export default class Template extends declareClass(ManagedObject, "qel.ui.core.tmpl.Template", {
  stereotype: "template",
  abstract: true,
  library: "qel.ui.core",
  properties: {
    /** The template's text. */
    content: { type: "string", group: "Data", defaultValue: null },
  },
  publicMethods: ["declareControl", "createControl", "placeAt", "createMetadata", "createRenderer"],
}) {
  static readonly DEFAULT_TEMPLATE = DEFAULT_TEMPLATE;
  static readonly _mSupportedTypes = supportedTypes;

  static registerType(type: string, className: string): void {
    supportedTypes[type] = className;
  }

  static unregisterType(type: string): void {
    delete supportedTypes[type];
  }

  /** Splits the model name off a path such as "i18n>title". */
  static parsePath(path: string): { path: string; model?: string } {
    const parsed: { path: string; model?: string } = { path, model: undefined };
    extractModelName(parsed);
    return parsed;
  }

  /** The controller that the header of the template's file names. */
  declare _sControllerName?: string;

  override register(): void {
    getCore().registerObject(this);
  }

  override deregister(): void {
    getCore().deregisterObject(this);
  }

  override getInterface(): this {
    return this;
  }

  override init(): void {
    if (this.getMetadata() === Template.getMetadata()) {
      throw new Error("The class 'qel.ui.core.tmpl.Template' is abstract and must not be instantiated!");
    }
  }

  /** Reads texts by the simple syntax, whichever the page uses, so that the braces of a template language stay. */
  override extractBindingInfo(value: unknown, scope?: object): BindingSpec | string | undefined {
    return typeof value === "string" ? BindingParser.simpleParser(value) : super.extractBindingInfo(value, scope);
  }

  /** Defines a control class, under a dotted name, whose instances all show this template. */
  declareControl(className: string): typeof TemplateControl | undefined {
    assert(className, "A fully qualified name must be specified!");
    if (!className) return undefined;

    const metadata = this.createMetadata();
    const renderTemplate = this.createRenderer();
    const Base = load("qel/ui/core/tmpl/TemplateControl");
    const templateId = this.getId();
    return Base.extend(className, {
      metadata,
      init() {
        Base.prototype.init.call(this);
        this.setTemplate(templateId);
      },
      renderer: { renderTemplate, hasControlData: metadata?._hasControlData },
    });
  }

  /**
   * Creates an anonymous control that shows this template. With a view, the controls in it get that view's ids and
   * handlers.
   */
  createControl(id?: string, context?: object | null, view?: View): TemplateControl {
    const renderer = this.createRenderer(view);
    const control = new (load("qel/ui/core/tmpl/TemplateControl"))({ id, template: this });
    return control.setContext(context).setTemplateRenderer(renderer);
  }

  /**
   * Creates an anonymous control and places it. With `inline`, the control takes over the element of the page, whose
   * attribute "data-context" may hold the context as JSON.
   */
  placeAt(target: PlacementTarget, position: Placement): TemplateControl;
  placeAt(target: PlacementTarget, context?: object | null, position?: Placement, inline?: boolean): TemplateControl;
  placeAt(target: PlacementTarget, second?: object | Placement | null, third?: Placement, inline?: boolean) {
    const isPosition = typeof second === "string" || typeof second === "number";
    const [context, position] = isPosition ? [undefined, second] : [second, third];
    const element = inline ? findElement(target) : null;
    if (!element) return this.createControl(undefined, context).placeAt(target, position);

    const data = context ?? readContext(element);
    RenderManager.markInlineTemplate($(element));
    return this.createControl(element.id, data).placeAt(element, position);
  }

  /** Returns the metadata for `declareControl`. A subclass must implement this. */
  createMetadata(): TemplateMetadata | undefined {
    log.error("The function createMetadata is an abstract function which needs to be implemented by subclasses.");
    return undefined;
  }

  /** Returns the function that writes a control's markup. A subclass must implement this. */
  createRenderer(_view?: View): TemplateRenderer | undefined {
    log.error("The function createRenderer is an abstract function which needs to be implemented by subclasses.");
    return undefined;
  }
}

setObject("qel.ui.template", createTemplate);

function findElement(target: PlacementTarget): HTMLElement | null {
  if (typeof target === "string") return domById(target);
  return isA(target, "qel.ui.base.ManagedObject") ? null : target;
}

function readContext({ dataset }: HTMLElement): object | undefined {
  return dataset.context ? JSON.parse(dataset.context) : undefined;
}
