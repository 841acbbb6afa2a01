import { declareClass, isA, type Optional, published } from "../../base/classes";
import { createPropagatedProperties, handDown } from "../../base/managed/propagation";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import Control from "../Control";
import { component as createComponent } from "./componentFactory";
import type UIComponent from "./UIComponent";

/**
 * Shows a UI component. It is either handed one, which stays the caller's, or creates one by name for its first
 * rendering and destroys that with itself.
 */
@published
export default class ComponentContainer extends declareClass(Control, "qel.ui.core.ComponentContainer", {
  library: "qel.ui.core",
  properties: {
    /** The name of the component to create when the container has none. */
    name: { type: "string", defaultValue: null },
    /** The URL of that component's package. */
    url: { type: "qel.ui.core.URI", defaultValue: null },
    /** Whether that component's failed validations become messages, unless its metadata decides. */
    handleValidation: { type: "boolean", defaultValue: false },
    /** The settings for that component. */
    settings: { type: "object", defaultValue: null },
    /** Whether the component gets the container's models and binding contexts. */
    propagateModel: { type: "boolean", defaultValue: false },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
  },
  associations: {
    component: { type: "qel.ui.core.UIComponent", multiple: false },
  },
}) {
  /**
   * The component that the container created itself.
   * @internal
   */
  declare _oOwnComponent?: UIComponent;

  getComponentInstance(): UIComponent | undefined {
    const component = getCore().getComponent(this.getComponent() ?? "");
    return isA(component, "qel.ui.core.UIComponent") ? component : undefined;
  }

  override setComponent(component: Optional<UIComponent | string>, suppressInvalidate?: boolean): this {
    const former = this.getComponentInstance();
    this.setAssociation("component", component, suppressInvalidate);
    if (former && former !== this.getComponentInstance()) this._release(former);
    this._adopt();
    return this;
  }

  /** Sets the name of the component to create. A component created from another name is destroyed. */
  override setName(name: Optional<string>): this {
    if (this._oOwnComponent && name !== this.getName()) this.setComponent(null);
    return super.setName(name);
  }

  override setPropagateModel(propagate: Optional<boolean>): this {
    this.setProperty("propagateModel", propagate, true);
    this._handDownModels(true);
    return this;
  }

  override propagateProperties(modelName?: string | true): void {
    super.propagateProperties(modelName);
    if (this.getPropagateModel()) this._handDownModels(modelName);
  }

  private _handDownModels(modelName: string | true | undefined): void {
    const component = this.getComponentInstance();
    if (component?.oContainer !== this) return;
    const properties = this.getPropagateModel() ? this._getPropertiesToPropagate() : createPropagatedProperties();
    handDown(component, properties, modelName);
  }

  private _adopt(): void {
    const component = this.getComponentInstance();
    if (!component || component.oContainer === this) return;
    const { oContainer: former } = component;
    if (former instanceof ComponentContainer) former._handOver(component, this);
    component.setContainer(this);
    this._handDownModels(true);
  }

  /**
   * Gives the component up to another container, which also becomes responsible for destroying it if this one was.
   * @internal
   */
  _handOver(component: UIComponent, successor: ComponentContainer): void {
    if (component === this._oOwnComponent) successor._oOwnComponent = component;
    this._oOwnComponent = undefined;
    this.setAssociation("component", null);
  }

  private _release(component: UIComponent): void {
    if (component.oContainer !== this) return;
    component.setContainer(undefined);
    if (component === this._oOwnComponent) component.destroy();
    else handDown(component, createPropagatedProperties(), true);
    this._oOwnComponent = undefined;
  }

  override onBeforeRendering(): void {
    if (this.getName() && !this.getComponent()) this._createComponent();
    // An id may have been given before its component existed.
    this._adopt();
    this.getComponentInstance()?.onBeforeRendering();
  }

  /**
   * Creates the named component. A failure is only logged, since an exception would stop the whole page's rendering.
   */
  private _createComponent(): void {
    try {
      const component = createComponent({
        name: this.getName(),
        url: this.getUrl(),
        settings: this.getSettings() ?? undefined,
        handleValidation: this.getHandleValidation(),
      });
      if (!isA(component, "qel.ui.core.UIComponent")) {
        component.destroy();
        throw new TypeError("It is not a UI component");
      }
      this.setComponent(component, true);
      this._oOwnComponent = component;
    } catch (error) {
      log.error(`${this.toString()} cannot show the component ${this.getName()}`, error);
    }
  }

  override onAfterRendering(): void {
    this.getComponentInstance()?.onAfterRendering();
  }

  /** Clones the container without its component, which can be in only one container. */
  override clone(...args: Parameters<Control["clone"]>): this {
    const { component } = this.mAssociations;
    delete this.mAssociations.component;
    try {
      return super.clone(...args);
    } finally {
      this.mAssociations.component = component;
    }
  }

  override exit(): void {
    const component = this.getComponentInstance();
    if (component) this._release(component);
  }
}
