import { declareClass, isA, published, type SettingsOf } from "../../base/classes";
import { type FieldText, fieldTextOf, findFieldText } from "../../base/managed/fieldText";
import { callMethod } from "../../base/managed/members";
import { objectsWithOpenEntries } from "../../base/managed/openEntries";
import { getCore } from "../../kit/core";
import { containsOrEquals } from "../../kit/dom";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { charToUpperCase, hyphen } from "../../kit/strings";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type Binding from "../../model/Binding";
import { withTrailingSlash } from "../../model/paths";
import type PropertyBinding from "../../model/PropertyBinding";
import Control from "../Control";
import type { Placement, PlacementTarget } from "../control/placement";
import type View from "../mvc/View";
import type { RenderWriter } from "../rendering/RenderManager";
import DOMElement from "./DOMElement";
import Template from "./Template";

/** Writes a template's output for one control. */
export interface TemplateRenderer {
  (rm: RenderWriter, control: TemplateControl): void;
  /** Whether the output has the control's root element. A declared class has this flag on its renderer. */
  hasControlData?: boolean;
}

/** A binding that only serves to learn of a change. `binding` is missing if there was no such model. */
interface PseudoBinding {
  binding?: Binding;
  path: string;
  model?: string;
}

/**
 * Shows a template. It is rendered again as a whole when a model value that the template has read changes, and the
 * controls in it are made anew each time.
 */
@published
export default class TemplateControl extends declareClass(Control, "qel.ui.core.tmpl.TemplateControl", {
  library: "qel.ui.core",
  properties: {
    /** The data for the template's own expressions. A change inside the object is not noticed. */
    context: { type: "object", group: "Data", defaultValue: null },
  },
  aggregations: {
    controls: { type: "qel.ui.core.Control", multiple: true, singularName: "control", visibility: "hidden" },
  },
  associations: {
    template: { type: "qel.ui.core.tmpl.Template", multiple: false },
  },
  events: {
    /** The control is about to render. The nested controls of the last rendering still exist. */
    beforeRendering: {},
    afterRendering: {},
  },
}) {
  /** The function that renders an anonymous control. A declared class has it on its renderer instead. */
  declare fnRenderer?: TemplateRenderer;
  declare private _aPseudoBindings: PseudoBinding[];
  declare private _iCompileTimer?: TimerId;
  /** By the id of a field that is made anew: what it goes on with if its text was not committed. */
  declare private _mTypedTexts: Map<string, ReturnType<FieldText["handOver"]>>;

  override init(): void {
    this._aPseudoBindings = [];
    this._mTypedTexts = new Map();
  }

  /** Tells whether the control has taken over the element that held its template, which is the root of its UI area. */
  isInline(): boolean {
    const parent = this.getParent();
    return isA(parent, "qel.ui.core.UIArea") && parent.getRootNode().id === this.getId();
  }

  /** Places the control in the page. An inline control that moves away removes its former element. */
  override placeAt(target: PlacementTarget, position?: Placement): this {
    const inlineArea = this.isInline() ? this.getUIArea() : null;
    const element = this.getDomRef();
    super.placeAt(target, position);
    if (inlineArea && element && this.getParent() !== inlineArea) {
      this.$().remove();
      inlineArea.destroyContent();
    }
    return this;
  }

  getTemplateRenderer(): TemplateRenderer | undefined {
    return this.fnRenderer;
  }

  setTemplateRenderer(renderer: TemplateRenderer | undefined): this {
    this.fnRenderer = renderer;
    return this;
  }

  _cleanup(): void {
    this.destroyAggregation("controls", true);
    for (const { binding } of this._aPseudoBindings.splice(0)) binding?.destroy();
  }

  /** Turns the declarative markup in the output into controls, in a later task, if the template asks for that. */
  _compile(): void {
    const template = getCore().getTemplate(this.getTemplate() ?? "");
    if (!template?.getDeclarativeSupport?.()) return;
    clearDelayedCall(this._iCompileTimer);
    this._iCompileTimer = delayedCall(0, this, () => {
      const root = this.getDomRef();
      if (root) load("qel/ui/core/DeclarativeSupport").compile(root);
    });
  }

  override exit(): void {
    clearDelayedCall(this._iCompileTimer);
    this._cleanup();
  }

  override onBeforeRendering(): void {
    this.fireBeforeRendering();
    this._noteTypedTexts();
    this._cleanup();
  }

  override onAfterRendering(): void {
    this._resumeTyping();
    this.fireAfterRendering();
  }

  private _noteTypedTexts(): void {
    this._mTypedTexts.clear();
    for (const field of objectsWithOpenEntries()) {
      const text = findFieldText(field, "value");
      const isNested = containsOrEquals(this.getDomRef(), getCore().byId(field.getId())?.getDomRef());
      if (isNested && text?.isTyped()) this._mTypedTexts.set(field.getId(), text.handOver());
    }
  }

  private _resumeTyping(): void {
    for (const [id, findTyped] of this._mTypedTexts) {
      const field = getCore().byId(id);
      if (!field || !("updateDomValue" in field)) continue;
      const typed = findTyped(fieldTextOf(field, "value"));
      if (typed !== undefined) callMethod(field, "updateDomValue", typed);
    }
    this._mTypedTexts.clear();
  }

  override clone(...args: Parameters<Control["clone"]>): this {
    return super.clone(...args).setTemplateRenderer(this.fnRenderer);
  }

  override updateBindings(allModels?: boolean, modelName?: string): void {
    super.updateBindings(allModels, modelName);
    if (this.getDomRef()) this.invalidate();
  }

  override updateBindingContext(...args: Parameters<Control["updateBindingContext"]>): void {
    super.updateBindingContext(...args);
    if (this.getDomRef()) this.invalidate();
  }

  /** Watches the value at an absolute path until the next rendering, and invalidates the control when it changes. */
  bind<Made extends Binding = Binding>(fullPath: string, type = "property"): Made | undefined {
    const { path, model: modelName } = Template.parsePath(fullPath);
    const model = this.getModel(modelName);
    const binding = model && (callMethod(model, `bind${charToUpperCase(type)}`, path) as Made);
    binding?.attachChange(() => {
      log.debug(`TemplateControl#${this.getId()}: ${type} binding changed for path "${path}"`);
      this.invalidate();
    });
    this._aPseudoBindings.push({ binding, path, model: modelName });
    return binding;
  }

  /** Makes a relative path absolute with the control's binding context for the model that the path names. */
  calculatePath(fullPath: string): string {
    const { path, model } = Template.parsePath(fullPath);
    const contextPath = this.getBindingContext(model)?.getPath();
    if (!path || path.startsWith("/") || !contextPath) return fullPath;
    return `${model ? `${model}>` : ""}${withTrailingSlash(contextPath)}${path}`;
  }

  /** Returns the value at the path, and renders the control again when it changes. */
  bindProp(path: string): unknown {
    return this.bind<PropertyBinding>(this.calculatePath(path), "property")?.getExternalValue();
  }

  /** Returns the model's list at the path, not a copy, and renders the control again when it changes. */
  bindList(path: string): unknown {
    const binding = this.bind(this.calculatePath(path), "list");
    return binding?.getModel().getProperty(binding.getPath());
  }

  /**
   * Creates a `DOMElement` that lives until the next rendering.
   *
   * @param parentPath what relative bindings in the element start from
   * @param doNotAdd leaves the element to the caller, instead of destroying it before the next rendering
   */
  createDOMElement(
    settings?: SettingsOf<"qel.ui.core.tmpl.DOMElement">,
    parentPath?: string,
    doNotAdd?: boolean,
  ): DOMElement {
    return this._adopt(new DOMElement(settings), parentPath, doNotAdd);
  }

  /**
   * Creates a control of the class that `qelUiType` names, like `createDOMElement`. Settings are read as in an HTML
   * view.
   */
  createControl(settings: Record<string, unknown>, parentPath?: string, doNotAdd?: boolean, view?: View): Control {
    const declaration = document.createElement("div");
    for (const [name, value] of Object.entries(settings)) {
      declaration.setAttribute(`data-${hyphen(name)}`, String(value));
    }
    return this._adopt(load("qel/ui/core/DeclarativeSupport")._createControl(declaration, view), parentPath, doNotAdd);
  }

  private _adopt<Nested extends Control>(nested: Nested, parentPath?: string, doNotAdd?: boolean): Nested {
    if (parentPath) nested.bindElement(parentPath);
    if (!doNotAdd) this.addAggregation("controls", nested, true);
    return nested;
  }
}
