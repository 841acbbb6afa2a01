import { declareClass, isA, type Optional, published } from "../../../base/classes";
import type Event from "../../../base/Event";
import { settingsFirst } from "../../../base/managed/settings";
import type { CloneOptions, default as ManagedObject, LocalIds } from "../../../base/ManagedObject";
import Control from "../../../core/Control";
import type Element from "../../../core/Element";
import type LayoutData from "../../../core/items/LayoutData";
import type Title from "../../../core/items/Title";
import { focusReturnsTo } from "../../../core/rendering/keptFocus";
import ResizeHandler from "../../../core/ResizeHandler";
import { getCore } from "../../../kit/core";
import { load } from "../../../kit/load";
import { log } from "../../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../kit/timers";
import { clamp } from "../../../platform/numbers";
import { SimpleFormLayout } from "../../enums";
import ResponsiveFlowLayoutData from "../../flow/ResponsiveFlowLayoutData";
import { findLayoutData, flowDataOf, layoutDataEntries } from "../../shared/layoutData";
import Form from "../Form";
import FormContainer from "../FormContainer";
import FormElement from "../FormElement";
import { GRID_PROPERTIES } from "../responsive/gridProperties";
import { CONTAINER_MIN_WIDTH } from "../structure";
import type GridContainerData from "../table/GridContainerData";
import { LAYOUT_KINDS } from "./layoutKinds";
import { appendItem, insertItem, isLabel, removeItem } from "./placement";

const REVEAL_DELAY = 10;
const FIELD_WEIGHT = 5;

/** Leaves the row of an element that goes to the next rendering. The user may be typing there, in a field that comes again. */
function leaveRow(element: FormElement): void {
  element.getDomRef()?.removeAttribute("id");
}

/**
 * Builds a form from a flat list: a title opens a container, a label opens a row, and anything else is a field of the
 * current row. The controls live in an inner form, which reads in the same order as the list.
 */
@published
export default class SimpleForm extends declareClass(Control, "qel.ui.layout.form.SimpleForm", {
  library: "qel.ui.layout",
  properties: {
    /** How many containers share a row of the responsive layout. Above 1, those of the grid layout take half its width. */
    maxContainerCols: { type: "int", group: "Appearance", defaultValue: 2 },
    /** Up to this width in pixels, the responsive layout puts the containers one below the other. */
    minWidth: { type: "int", group: "Appearance", defaultValue: -1 },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** Whether the form is for editing. It does not change the fields themselves. */
    editable: { type: "boolean", group: "Misc" },
    /**
     * A label's minimal width in pixels, for the responsive layout. A label that would get less stands above its
     * fields.
     */
    labelMinWidth: { type: "int", group: "Misc", defaultValue: 192 },
    layout: {
      type: "qel.ui.layout.form.SimpleFormLayout",
      group: "Misc",
      defaultValue: SimpleFormLayout.ResponsiveLayout,
    },
    // These count only in the responsive grid layout.
    ...GRID_PROPERTIES,
  },
  defaultAggregation: "content",
  aggregations: {
    /** Titles, labels and fields in reading order. A row is shown while it has a visible field. */
    content: { type: "qel.ui.core.Element", multiple: true, singularName: "content" },
    title: { type: "qel.ui.core.Title", multiple: false },
    form: { type: "qel.ui.layout.form.Form", multiple: false, visibility: "hidden" },
  },
}) {
  /** The content. */
  declare private _aElements?: Element[];
  /** The ids of the layout data that the simple form made for labels and fields. */
  declare private _aLayouts: Set<string>;
  /** The elements whose weights and visibility must be updated before the next rendering. */
  declare private _changedFormElements: Set<FormElement>;
  /** Set while the simple form itself changes the inner form. */
  declare private _bChangedByMe: boolean;
  /** The weight of a whole row. */
  declare private _iMaxWeight: number;
  declare private _iLabelWeight: number;
  declare private _iCurrentWidth: number;
  declare private _sResizeListenerId?: string | null;
  /** The layout data of a half-width container that has the full width for as long as it is alone in the last row. */
  declare private _oWidenedData?: GridContainerData;
  declare private _iRevealTimer?: TimerId;

  override init(): void {
    this._iMaxWeight = 8;
    this._iLabelWeight = 3;
    this._iCurrentWidth = 0;
    this._bChangedByMe = false;
    this._aLayouts = new Set();
    this._changedFormElements = new Set();

    const form = new Form(`${this.getId()}--Form`);
    this.setAggregation("form", form);
    form.getTitle = () => this.getTitle();
    form.invalidate = (origin) => {
      Form.prototype.invalidate.call(form, origin);
      if (!form._bIsBeingDestroyed) this._formInvalidated(origin);
    };
  }

  /** Applies `maxContainerCols` first, since a container takes its width from it when it is made. */
  override applySettings(settings?: object | null, scope?: object): this {
    return super.applySettings(settingsFirst(settings, ["maxContainerCols"]), scope);
  }

  override exit(): void {
    const form = this._getForm();
    form.invalidate = Form.prototype.invalidate;
    this._stopFollowingSize();
    clearDelayedCall(this._iRevealTimer);
    form._withoutInvalidation(() => {
      for (const id of this._aLayouts) getCore().byId(id)?.destroy();
    });
    this._aLayouts.clear();
    this._changedFormElements.clear();
    this._aElements = undefined;
  }

  override onBeforeRendering(): void {
    const form = this._getForm();
    this._stopFollowingSize();
    this._changeForm(() =>
      form._withoutInvalidation(() => {
        if (!form.getLayout()) this._setFormLayout();
        this._updateFormContainers();
      }),
    );
  }

  /** Breaks the rows of containers for the measured width. The form is hidden until then, unless it has the focus. */
  override onAfterRendering(): void {
    if (!this._isResponsive()) return;
    this._changeForm(() => {
      if (!focusReturnsTo(this.getDomRef())) this._hideForMeasuring(true);
      this._applyLinebreaks();
      this._sResizeListenerId = ResizeHandler.register(this.getDomRef(), () => this._resize());
    });
  }

  override setEditable(editable: Optional<boolean>): this {
    this._changeForm(() => {
      this.setProperty("editable", editable, true);
      this._getForm().setEditable(editable);
    });
    return this;
  }

  override setLabelMinWidth(width: Optional<number>): this {
    super.setLabelMinWidth(width);
    for (const data of this._aElements?.filter(isLabel).map(flowDataOf) ?? []) {
      if (this._isMyLayoutData(data)) data?.setProperty("minWidth", this.getLabelMinWidth() || null, true);
    }
    return this;
  }

  override setLayout(kind: Optional<SimpleFormLayout>): this {
    this._changeForm(() => {
      const former = this.getLayout();
      super.setLayout(kind);
      if (this.getLayout() === former) return;
      this._setFormLayout();
      for (const container of this._getForm().getFormContainers()) this._renewLayoutData(container);
    });
    return this;
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    return this._changeForm(() => {
      const clone = super.clone(idSuffix, localIds, options);
      const { cloneChildren, cloneBindings } = options ?? { cloneChildren: true, cloneBindings: true };
      if (!cloneChildren || (cloneBindings && this.isBound("content"))) return clone;

      const suffix = clone.getId().slice(this.getId().length + 1);
      const ids = localIds ?? new Set(this.findAggregatedObjects(true).map((object) => object.getId()));
      for (const item of this._aElements ?? []) this._copyInto(clone, item, item.clone(suffix, ids));
      return clone;
    });
  }

  private _copyInto(clone: SimpleForm, item: Element, copy: Element): void {
    const copiedData = layoutDataEntries(copy);
    layoutDataEntries(item).forEach((data, index) => {
      if (this._isMyLayoutData(data)) clone._aLayouts.add(copiedData[index].getId());
    });
    clone.addContent(copy.detachEvent("_change", this._handleContentChange, this));
  }

  // Content

  /** Returns the titles, labels and fields. This is the form's own list, which must not be changed. */
  override getContent(): Element[] {
    return (this._aElements ??= this.getAggregation<Element[]>("content", []));
  }

  override indexOfContent(item: Element): number {
    return this._aElements?.indexOf(item) ?? -1;
  }

  override addContent(candidate: Optional<Element>): this {
    const item = this._admit(candidate);
    const content = (this._aElements ??= []);
    return this._place(item, content.length, () => appendItem(this, item, content.at(-1)));
  }

  override insertContent(candidate: Optional<Element>, index = 0): this {
    const item = this._admit(candidate);
    const content = (this._aElements ??= []);
    const position = clamp(index, 0, content.length);
    if (position !== index) {
      log.warning(
        `SimpleForm.insertContent: index '${index}' out of range [0,${content.length}], forced to ${position}`,
      );
    }
    if (position === content.length) return this.addContent(item);
    return this._place(item, position, () => insertItem(this, item, content[position], position === 0));
  }

  override removeContent(target: Element | string | number): Element | null {
    const position = this._positionOf(target);
    const item = this._aElements?.[position];
    if (!item) {
      if (typeof target === "number") {
        log.warning(`Element.removeAggregation called with invalid index: Items, ${target}`);
      }
      return null;
    }

    return this._changeForm(() => {
      removeItem(this, item, position === 0);
      this._aElements?.splice(position, 1);
      item.setParent(null);
      this._release(item);
      this.invalidate();
      return item;
    });
  }

  override removeAllContent(): Element[] {
    const content = this._aElements;
    if (!content) return [];

    return this._changeForm(() => {
      const form = this._getForm();
      for (const container of form.getFormContainers()) {
        container.setTitle(null);
        for (const element of container.getFormElements()) {
          leaveRow(element);
          element.setLabel(null).removeAllFields();
        }
        container.destroyFormElements();
      }
      form.destroyFormContainers();
      for (const item of content) this._release(item);
      this._changedFormElements.clear();
      this._aElements = undefined;
      this.invalidate();
      return content;
    });
  }

  override destroyContent(): this {
    // What has already been taken out of the inner form goes on elsewhere.
    const content = this._aElements?.filter((item) => item.getParent()) ?? [];
    this.removeAllContent();
    this._changeForm(() => {
      for (const item of content) item.destroy();
      this.invalidate();
    });
    return this;
  }

  /** Validates a new item, and takes it from its old place if it is content already. */
  private _admit(candidate: Optional<Element>): Element {
    const item = this.validateAggregation("content", candidate, true)!;
    if (item.getParent()) this.removeContent(item);
    return item;
  }

  private _place(item: Element, position: number, placeInForm: () => void): this {
    this._changeForm(() => {
      placeInForm();
      this._aElements?.splice(position, 0, item);
      item.attachEvent("_change", this._handleContentChange, this);
      this.invalidate();
    });
    return this;
  }

  private _release(item: Element): void {
    item.detachEvent("_change", this._handleContentChange, this);
    this._removeLayoutData(item);
  }

  private _positionOf(target: Element | string | number): number {
    if (typeof target === "number") return target;
    const item = typeof target === "string" ? getCore().byId(target) : target;
    return item ? this.indexOfContent(item) : -1;
  }

  private _handleContentChange(event: Event<{ name: string }, Element>): void {
    const element = event.getSource().getParent();
    if (event.getParameter("name") === "visible" && element instanceof FormElement) this._updateVisibility(element);
  }

  private _updateVisibility(element: FormElement): void {
    const visible = element.getFields().some((field) => field.getVisible());
    if (visible !== element.getVisible()) element.setVisible(visible);
  }

  // The inner form

  /** @internal */
  _getForm(): Form {
    return this.getAggregation<Form>("form")!;
  }

  private _changeForm<Result>(change: () => Result): Result {
    const before = this._bChangedByMe;
    this._bChangedByMe = true;
    try {
      return change();
    } finally {
      this._bChangedByMe = before;
    }
  }

  /** Catches up with one control that somebody else has added to the inner form, taken from it or destroyed. */
  private _formInvalidated(_origin?: ManagedObject): void {
    if (this._bChangedByMe) return;
    const actual = this._getFormContent(this._getForm());
    const known = this._aElements ?? [];
    if (actual.length < known.length) return this._rebuild(actual);

    const index = actual.findIndex((item, position) => item !== known[position]);
    if (index < 0) return;
    if (actual[index + 1] === known[index]) this.insertContent(actual[index], index);
    else if (actual[index] === known[index + 1]) this._rebuild(actual);
  }

  /** Runs the content check whenever a child leaves the part, since `destroy(true)` invalidates nothing. */
  private _watchChildren<Part extends Element>(part: Part): Part {
    const removeChild = part._removeChild.bind(part);
    part._removeChild = (...args) => {
      removeChild(...args);
      if (!this._bIsBeingDestroyed) this._formInvalidated();
    };
    return part;
  }

  private _rebuild(content: Element[]): void {
    this.removeAllContent();
    for (const item of content) this.addContent(item);
  }

  /** Lists the titles, labels and fields of the inner form in reading order, without those that are plain texts. */
  private _getFormContent(form: Form): Element[] {
    const rowOf = (element: FormElement) => [element.getLabel(), ...element.getFields()];
    return form
      .getFormContainers()
      .flatMap((container) => [container.getTitle(), ...container.getFormElements().flatMap(rowOf)])
      .filter((item) => typeof item === "object" && item !== null);
  }

  _createFormContainer(title?: Title): FormContainer {
    const container = this._watchChildren(new FormContainer());
    this._createContainerLayoutData(container);
    return container.setTitle(title);
  }

  _createFormElement(label?: Control | null): FormElement {
    const element = this._watchChildren(new FormElement());
    this._createElementLayoutData(element);
    if (label) {
      element.setLabel(label.addStyleClass("qelUiFormLabel-CTX"));
      if (!this._getFieldLayoutData(label)) this._equipLabel(label);
    }
    return element.setVisible(false);
  }

  _addFormElement(container: FormContainer, label?: Control | null): FormElement {
    return this._insertFormElement(container, label, container.getFormElements().length);
  }

  _insertFormElement(container: FormContainer, label: Optional<Control>, index: number): FormElement {
    const element = this._createFormElement(label);
    container.insertFormElement(element, index);
    return element;
  }

  /** @internal */
  _destroyFormElement(element: FormElement): void {
    this._changedFormElements.delete(element);
    leaveRow(element);
    element.destroy();
  }

  _markFormElementForUpdate(marked: Set<FormElement>, element: FormElement): void {
    marked.add(element);
  }

  /** @internal Marks the element, so that its weights and visibility are updated before the next rendering. */
  _mark(element: FormElement): void {
    this._markFormElementForUpdate(this._changedFormElements, element);
  }

  // Layout and layout data

  private _isResponsive(): boolean {
    return this.getLayout() === SimpleFormLayout.ResponsiveLayout;
  }

  private _setFormLayout(): void {
    const form = this._getForm();
    form.destroyLayout().setLayout(LAYOUT_KINDS[this.getLayout()].createLayout(`${this.getId()}--Layout`));
  }

  private _renewLayoutData(container: FormContainer): void {
    this._createContainerLayoutData(container.destroyLayoutData());
    for (const element of container.getFormElements()) {
      this._mark(element);
      this._createElementLayoutData(element.destroyLayoutData());
      const label = element.getLabelControl();
      if (label) {
        this._removeLayoutData(label);
        this._equipLabel(label);
      }
      for (const field of element.getFields()) {
        this._removeLayoutData(field);
        this._equipField(field);
      }
    }
  }

  private _createContainerLayoutData(container: FormContainer): void {
    if (this._isResponsive()) {
      container.setLayoutData(new ResponsiveFlowLayoutData({ minWidth: CONTAINER_MIN_WIDTH }));
    } else if (this.getLayout() === SimpleFormLayout.GridLayout) {
      const halfGrid = this.getMaxContainerCols() > 1;
      container.setLayoutData(new (load("qel/ui/layout/form/GridContainerData"))({ halfGrid }));
    }
  }

  private _createElementLayoutData(element: FormElement): void {
    if (this._isResponsive()) element.setLayoutData(new ResponsiveFlowLayoutData({ linebreak: true, margin: false }));
  }

  /** @internal */
  _equipLabel(label: Control): void {
    this._createFieldLayoutData(label, this._iLabelWeight, false, true, this.getLabelMinWidth());
  }

  /** @internal */
  _equipField(field: Control): void {
    this._createFieldLayoutData(field, FIELD_WEIGHT, false, true);
  }

  /**
   * Gives a label or field flow data, which only the responsive layout needs. Never replaces the application's data.
   */
  private _createFieldLayoutData(
    control: Control,
    weight: number,
    linebreak: boolean,
    linebreakable: boolean,
    minWidth?: number,
  ): void {
    if (!this._isResponsive() || this._isMyLayoutData(this._getFieldLayoutData(control))) return;

    const present = control.getLayoutData();
    const create = () => this._createRFLayoutData(weight, linebreak, linebreakable, minWidth);
    if (!present) {
      control.setLayoutData(create());
    } else if (isA(present, "qel.ui.core.VariantLayoutData")) {
      present.addMultipleLayoutData(create());
    } else {
      const message = `ResponsiveFlowLayoutData can not be set on Field ${control.getId()}`;
      log.warning(message, "_createFieldLayoutData", "SimpleForm");
    }
  }

  private _createRFLayoutData(
    weight: number,
    linebreak?: boolean,
    linebreakable?: boolean,
    minWidth?: number,
  ): ResponsiveFlowLayoutData {
    const data = new ResponsiveFlowLayoutData({
      weight,
      linebreak: linebreak === true,
      linebreakable: linebreakable === true,
    });
    if (minWidth) data.setMinWidth(minWidth);
    this._aLayouts.add(data.getId());
    return data;
  }

  /** Returns the control's layout data for the current kind of layout, whoever made it. */
  _getFieldLayoutData(control: Element): LayoutData | undefined {
    return findLayoutData(control, LAYOUT_KINDS[this.getLayout()].fieldData);
  }

  _isMyLayoutData(data: LayoutData | undefined): boolean {
    return !!data && this._aLayouts.has(data.getId());
  }

  private _removeLayoutData(control: Element): void {
    const data = this._getFieldLayoutData(control);
    if (data && this._aLayouts.delete(data.getId())) data.destroy();
  }

  // Sizes

  private _updateFormContainers(): void {
    if (this._isResponsive()) this._applyLinebreaks();
    else if (this.getLayout() === SimpleFormLayout.GridLayout) this._applyContainerSize();
    else this._handOnGridProperties();

    for (const element of this._changedFormElements) {
      if (this._isResponsive()) this._applyFieldWeight(element);
      this._updateVisibility(element);
    }
    this._changedFormElements.clear();
  }

  /** Shares out what the label and the application's weights leave of a row. The first fields get the remainder. */
  private _applyFieldWeight(element: FormElement): void {
    const label = element.getLabelControl();
    const fields = element.getFields();
    const given = fields.map(flowDataOf).filter((data) => data && !this._isMyLayoutData(data));
    const count = fields.length - given.length;
    if (count === 0) return;

    const taken = [label && flowDataOf(label), ...given].reduce((sum, data) => sum + (data?.getWeight() ?? 0), 0);
    const weight = Math.floor((this._iMaxWeight - taken) / count);
    let remainder = this._iMaxWeight - taken - weight * count;
    fields.forEach((field, index) => {
      const data = flowDataOf(field);
      if (!data) this._createFieldLayoutData(field, weight, false, index === 0);
      else if (this._isMyLayoutData(data)) data.setWeight(remainder-- > 0 ? weight + 1 : weight);
    });
  }

  private _handOnGridProperties(): void {
    const layout = this._getForm().getLayout();
    for (const name of Object.keys(GRID_PROPERTIES)) layout?.prop(name, this.prop(name));
  }

  /** Gives the full width to a half-width container that is alone in the last row. */
  private _applyContainerSize(): void {
    const containers = this._getForm().getFormContainers();
    const lone = containers.length % 2 === 1 ? containers.at(-1) : undefined;
    const data = lone && findLayoutData(lone, "qel.ui.layout.form.GridContainerData");
    if (data === this._oWidenedData) return;

    if (!this._oWidenedData?.bIsDestroyed) this._oWidenedData?.setHalfGrid(true);
    this._oWidenedData = data?.getHalfGrid() ? data.setHalfGrid(false) : undefined;
  }

  private _applyLinebreaks(): void {
    if (!this._isResponsive()) return;
    const root = this.$();
    const isNarrow = (root.outerWidth(true) ?? Infinity) <= this.getMinWidth();
    for (const [index, container] of this._getForm().getFormContainers().entries()) {
      if (index > 0) flowDataOf(container)?.setLinebreak(isNarrow || index % this.getMaxContainerCols() === 0);
    }
    if (root.css("visibility") !== "hidden") return;
    clearDelayedCall(this._iRevealTimer);
    this._iRevealTimer = delayedCall(REVEAL_DELAY, this, () => this._hideForMeasuring(false));
  }

  private _hideForMeasuring(hide: boolean): void {
    this.$()
      .css("visibility", hide ? "hidden" : "")
      .toggleClass("qelUiSimpleFormMeasuring", hide);
  }

  private _resize(): void {
    const width = this.$().outerWidth() ?? 0;
    if (width === this._iCurrentWidth) return;
    this._iCurrentWidth = width;
    this._changeForm(() => this._applyLinebreaks());
  }

  private _stopFollowingSize(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
    this._sResizeListenerId = undefined;
  }
}
