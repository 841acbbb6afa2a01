import { declareClass, isA, type Optional, published } from "../base/classes";
import { callMethod } from "../base/managed/members";
import { construct, isSettingsRecord } from "../base/managed/settings";
import ManagedObject from "../base/ManagedObject";
import type { FireResult } from "../base/EventProvider";
import type { default as Metadata, MetadataClass } from "../base/Metadata";
import type { MetadataBlock } from "../base/metadata/declarations";
import { getCore } from "../kit/core";
import { domById, focus } from "../kit/dom";
import type { ControlEvent } from "../kit/events";
import { getOwn } from "../kit/objects";
import type ContextBinding from "../model/ContextBinding";
import { $, type ElementSet } from "../platform/dom";
import type Control from "./Control";
import { accessData } from "./element/customDataEntries";
import {
  type DelegateEntry,
  type DelegateList,
  dispatch,
  type EventDelegate,
  notify,
  withClonedDelegates,
} from "./element/delegates";
import ElementMetadata from "./ElementMetadata";
import type LayoutData from "./items/LayoutData";
import { leavePage } from "./rendering/markup";
import type UIArea from "./UIArea";

export type { EventDelegate };

/** What an element needs in order to put the focus back after a rendering. Inputs add their caret and selection. */
export interface FocusInfo {
  id?: string;
}

/** What an element asks of its parent: another element, a UI area, or a plain managed object that lacks all of it. */
type Host = Partial<Pick<Element, "getUIArea" | "isActive" | "rerender">>;

/** A managed object that can appear in the page. Unless it is a control, the control that aggregates it renders it. */
@published
export default class Element extends declareClass(
  ManagedObject,
  "qel.ui.core.Element",
  {
    stereotype: "element",
    abstract: true,
    library: "qel.ui.core",
    renderer: "",
    publicMethods: ["getId", "getModel", "setModel", "hasModel"],
    aggregations: {
      /** A text, or a control that shows a rich tooltip. */
      tooltip: { type: "qel.ui.core.TooltipBase", altTypes: ["string"], multiple: false },
      /** The application's own values; see `data`. */
      customData: { type: "qel.ui.core.CustomData", multiple: true, singularName: "customData" },
      /** Hints for the layout that contains the element. */
      layoutData: { type: "qel.ui.core.LayoutData", multiple: false, singularName: "layoutData" },
      /** Controls, such as dialogs, that share the element's models and lifetime but are not rendered by it. */
      dependents: { type: "qel.ui.core.Control", multiple: true, singularName: "dependent" },
    },
  },
  ElementMetadata,
) {
  declare aBeforeDelegates: DelegateList;
  declare aDelegates: DelegateList;
  /** The added style classes. Exists only on classes with `CustomStyleClassSupport`. */
  declare aCustomStyleClasses?: string[];

  /** Makes an element from a settings record, of the record's `Type` or else the aggregation's. */
  static override create<Made = Element>(value: unknown, aggregation?: { type?: unknown }): Made {
    const isRecord = isSettingsRecord(value) && !(value instanceof Element);
    return (isRecord ? construct(value, aggregation?.type, "an Element") : value) as Made;
  }

  static override defineClass(
    name: string,
    staticInfo?: MetadataBlock,
    metadataClass: MetadataClass = ElementMetadata,
  ): Metadata {
    return ManagedObject.defineClass(name, staticInfo, metadataClass);
  }

  override register(): void {
    getCore().registerElement(this);
  }

  override deregister(): void {
    getCore().deregisterElement(this);
  }

  override getMetadata(): ElementMetadata {
    return super.getMetadata() as ElementMetadata;
  }

  /** Returns the element itself, since elements have no facade. */
  override getInterface(): this {
    return this;
  }

  override toString(): string {
    return `Element ${this.getMetadata?.().getName() ?? "{unknown class}"}#${this.getId()}`;
  }

  /** Returns the element's root node, or with a suffix the node of that part. Null while it is not rendered. */
  getDomRef<Node extends HTMLElement = HTMLElement>(suffix?: string): Node | null {
    return domById(suffix ? `${this.getId()}-${suffix}` : this.getId()) as Node | null;
  }

  /** Returns `getDomRef` as an element set, which is empty while the element is not rendered. */
  $(suffix?: string): ElementSet {
    const node = this.getDomRef(suffix);
    return node ? $(node) : $();
  }

  private _getHost(): Host | undefined {
    return this.getParent() as Host | undefined;
  }

  getUIArea(): UIArea | null {
    return this._getHost()?.getUIArea?.() ?? null;
  }

  isActive(): boolean {
    return this._getHost()?.isActive?.() ?? false;
  }

  rerender(): void {
    this._getHost()?.rerender?.();
  }

  /** Reads or changes any setting by its name, through the accessor of the class. */
  prop(name: string): unknown;
  prop(name: string, value: unknown): this | undefined;
  prop(name: string, ...value: unknown[]): unknown {
    const setting = getOwn(this.getMetadata().getAllSettings(), name);
    const role = value.length === 0 ? "_sGetter" : "_sMutator";
    const accessor = (setting as Partial<Record<typeof role, string>> | undefined)?.[role];
    if (!accessor) return undefined;

    const result = callMethod(this, accessor, ...value);
    return value.length === 0 ? result : this;
  }

  /** Fires an event, with the element's id as the parameter `id`. */
  override fireEvent<Preventable extends boolean = false>(
    eventId: string,
    parameters?: object | null,
    allowPreventDefault?: Preventable,
    enableEventBubbling?: boolean,
  ): FireResult<this, Preventable> {
    const withId: { id?: unknown } = parameters ?? {};
    withId.id ??= this.getId();
    return super.fireEvent(eventId, withId, allowPreventDefault, enableEventBubbling);
  }

  /** Hands a browser, pseudo or rendering event to the `on` + type methods of the element and its delegates. */
  _handleEvent(event: ControlEvent): void {
    dispatch(this, event);
  }

  /**
   * Hook: returns the node from which a popup's events bubble on. Without it they end at the popup's root.
   * @internal
   */
  _getOnwardEventTarget?(): HTMLElement | null | undefined;

  /**
   * Lets `delegate` handle this element's events, after the element itself unless `before` is set. Its handlers run on
   * `receiver`, by default on the delegate. A delegate is registered once: adding it again replaces the registration.
   */
  addDelegate(delegate: EventDelegate, before?: boolean, clone?: boolean): this;
  addDelegate<This extends object>(delegate: EventDelegate & ThisType<This>, receiver: This, clone?: boolean): this;
  addDelegate<This extends object>(
    delegate: EventDelegate & ThisType<This>,
    before: boolean,
    receiver: This | undefined,
    clone?: boolean,
  ): this;
  addDelegate(delegate: EventDelegate, ...options: (boolean | object | undefined)[]): this {
    if (!delegate) return this;
    this.removeDelegate(delegate);

    const [before, second, third] = typeof options[0] === "object" && options[0] ? [false, ...options] : options;
    const [receiver, clone] = typeof second === "boolean" ? [undefined, second] : [second, third];
    const entry: DelegateEntry = { oDelegate: delegate, bClone: Boolean(clone), vThis: receiver === this || receiver };
    const list = before ? "aBeforeDelegates" : "aDelegates";
    this[list] = [...this[list], entry];
    return this;
  }

  removeDelegate(delegate: EventDelegate): this {
    const isOther = (entry: DelegateEntry) => entry.oDelegate !== delegate;
    this.aBeforeDelegates = this.aBeforeDelegates.filter(isOther);
    this.aDelegates = this.aDelegates.filter(isOther);
    return this;
  }

  /** Adds a delegate that runs after the element's own handlers and that clones get too. */
  addEventDelegate(delegate: EventDelegate): this;
  addEventDelegate<This extends object>(delegate: EventDelegate & ThisType<This>, receiver: This): this;
  addEventDelegate(delegate: EventDelegate, receiver?: object): this {
    return this.addDelegate(delegate, false, receiver, true);
  }

  removeEventDelegate(delegate: EventDelegate): this {
    return this.removeDelegate(delegate);
  }

  /** Returns the node that takes the focus. */
  getFocusDomRef(): HTMLElement | null {
    return this.getDomRef();
  }

  focus(): void {
    focus(this.getFocusDomRef());
  }

  /** Describes the focus before the element's DOM is replaced. `applyFocusInfo` gets the description afterwards. */
  getFocusInfo(): FocusInfo {
    return { id: this.getId() };
  }

  applyFocusInfo(_info: FocusInfo): this {
    this.focus();
    return this;
  }

  /** Sets a text or a rich tooltip. A rich one follows the element's events as its delegate. */
  override setTooltip(tooltip: Optional<Control | string>): this {
    this.validateAggregation("tooltip", tooltip, false);
    const previous = this.getTooltip();
    if (isRichTooltip(previous)) this.removeDelegate(previous);
    if (isRichTooltip(tooltip)) this.addDelegate(Object.assign(tooltip, { _currentControl: this }));
    return this.setAggregation("tooltip", tooltip);
  }

  /** Returns the tooltip if it is a plain text. */
  getTooltip_AsString(): string | undefined {
    const tooltip: unknown = this.getTooltip();
    return typeof tooltip === "string" || tooltip instanceof String ? String(tooltip) : undefined;
  }

  /** Returns the text of the tooltip, whether it is a plain or a rich one. */
  getTooltip_Text(): string | null {
    const tooltip = this.getTooltip() as string | { getText?(): string } | null;
    return (typeof tooltip === "string" ? tooltip : tooltip?.getText?.()) ?? this.getTooltip_AsString() ?? null;
  }

  /**
   * Reads and writes custom data, without re-rendering. Null removes an entry, or in place of the key all entries.
   * With `writeToDom` the next rendering writes the value as the attribute "data-" + key.
   */
  data(): Record<string, unknown>;
  data(key: string): unknown;
  data(values: Record<string, unknown> | null): this;
  data(key: string, value: unknown, writeToDom?: boolean): this;
  data(...args: unknown[]): unknown {
    return accessData(this, args);
  }

  /** Sets the layout data, and tells the parent through `onLayoutDataChange` instead of rendering again. */
  override setLayoutData(layoutData: Optional<LayoutData>): this {
    this.setAggregation("layoutData", layoutData, true);
    this._reportLayoutDataChange();
    return this;
  }

  /** @internal */
  _reportLayoutDataChange(): void {
    const parent = this.getParent();
    if (parent instanceof Element) notify(parent, "LayoutDataChange", this);
  }

  override insertDependent(dependent: Optional<Control>, index: number): this {
    return this.insertAggregation("dependents", dependent, index, true);
  }

  override addDependent(dependent: Optional<Control>): this {
    return this.addAggregation("dependents", dependent, true);
  }

  override removeDependent(dependent: Control | string | number): Control | null {
    return this.removeAggregation<Control>("dependents", dependent, true);
  }

  override removeAllDependents(): Control[] {
    return this.removeAllAggregation<Control>("dependents", true);
  }

  override destroyDependents(): this {
    return this.destroyAggregation("dependents", true);
  }

  /** Returns the children of all aggregations, and with `recursive` their descendants too. */
  findElements(recursive?: boolean): ManagedObject[] {
    return this.findAggregatedObjects(recursive);
  }

  /** Makes the data at a path the binding context of the element and its subtree. */
  bindElement(...args: Parameters<ManagedObject["bindObject"]>): this {
    return this.bindObject(...args);
  }

  unbindElement(modelName?: string): this {
    return this.unbindObject(modelName);
  }

  getElementBinding<Found extends ContextBinding = ContextBinding>(modelName?: string): Found | undefined {
    return this.getObjectBinding<Found>(modelName);
  }

  getBindingContextPath(modelName?: string): string | undefined {
    return this.getBindingContext(modelName)?.getPath();
  }

  override clone(...args: Parameters<ManagedObject["clone"]>): this {
    const clone = super.clone(...args);
    clone.aBeforeDelegates = withClonedDelegates(clone.aBeforeDelegates, this.aBeforeDelegates);
    clone.aDelegates = withClonedDelegates(clone.aDelegates, this.aDelegates);
    return clone;
  }

  /** Destroys the element and its children, and takes its node out of the page. */
  override destroy(suppressInvalidate?: boolean): void {
    // By now the id, and with it the node, may belong to another element.
    if (this.bIsDestroyed) return;
    leavePage(this, () => super.destroy(suppressInvalidate));
  }
}

function isRichTooltip(tooltip: unknown): tooltip is Control {
  return isA(tooltip, "qel.ui.core.TooltipBase");
}
