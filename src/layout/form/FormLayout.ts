import { declareClass, isA, published } from "../../base/classes";
import { withSuppression } from "../../base/managed/tree";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import { NAV_AREA } from "../../core/delegate/navigation/nodeData";
import type Element from "../../core/Element";
import { isPageRTL } from "../../kit/core";
import { containsOrEquals, focus, isFocusable, isTabbable, owningControl } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import type { FastNavigationEvent } from "../../kit/fastNavigation";
import { firstFocusable, lastFocusable } from "../../kit/focusable";
import { delayedCall } from "../../kit/timers";
import { $ } from "../../platform/dom";
import { findLayoutData } from "../shared/layoutData";
import type Form from "./Form";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";
import { getFormHelper } from "./formHelper";
import {
  backFrom,
  firstFound,
  type Found,
  locate,
  type Locator,
  onFrom,
  type Place,
  placeOf,
  tabStopsAround,
} from "./navigation";
import { isCollapsed } from "./structure";

const hasArrowKeys = () => getFormHelper().bArrowKeySupport;

const isLocked = (field: Control) => field.prop("enabled") === false || field.prop("editable") === false;

/**
 * The base of the form layouts; by itself it shows a form as nested blocks. It moves the focus between the fields: by
 * F6 from container to container, and by the arrow keys, Home and End if the form helper allows that.
 *
 * The `find…Field…` methods return a field's focus node. With `tabOnly` they pass over fields that Tab does not reach.
 */
@published
export default class FormLayout extends declareClass(Control, "qel.ui.layout.form.FormLayout", {
  library: "qel.ui.layout",
}) {
  /** Returns the element's layout data of the named class, also from inside variant data. Needs no instance. */
  getLayoutDataForElement<Name extends keyof QelClasses>(element: Element, type: Name): QelClasses[Name] | undefined {
    return findLayoutData(element, type);
  }

  /** Marks a field that has been rendered, so that it leaves the arrow keys to the form until F2 is pressed. */
  contentOnAfterRendering(_element: FormElement, control: Control): void {
    const node = hasArrowKeys() && control.getFocusDomRef();
    if (node) $.data(node, NAV_AREA, true);
  }

  toggleContainerExpanded(container: FormContainer): void {
    if (this.getDomRef()) container.$("content").css("display", container.getExpanded() ? "" : "none");
  }

  /** Does nothing, since plain blocks use no layout data. The other layouts override it. */
  onLayoutDataChange(_event: ControlEvent): void {}

  /** @internal */
  _getForm(): Form | undefined {
    const parent = this.getParent();
    return isA(parent, "qel.ui.layout.form.Form") ? parent : undefined;
  }

  /**
   * Runs `prepare`, which updates the layout's inner controls, without causing another rendering. Does nothing outside
   * a form.
   * @internal
   */
  protected _prepareRendering(prepare: (form: Form) => void): void {
    const form = this._getForm();
    form?._withoutInvalidation(() => withSuppression(this, true, () => prepare(form)));
  }

  /** Ignores the departure of an inner control, which has the layout as its parent without being in an aggregation. */
  override _removeChild(child: ManagedObject, aggregation?: string, suppressInvalidate?: boolean): void {
    if (aggregation) super._removeChild(child, aggregation, suppressInvalidate);
  }

  /** @internal */
  protected _isRTL(): boolean {
    return isPageRTL();
  }

  // Keys

  onqelright(event: ControlEvent): void {
    if (hasArrowKeys()) this[this._isRTL() ? "navigateBack" : "navigateForward"](event);
  }

  onqelleft(event: ControlEvent): void {
    if (hasArrowKeys()) this[this._isRTL() ? "navigateForward" : "navigateBack"](event);
  }

  onqeldown(event: ControlEvent): void {
    this._moveByArrowKey(event, ({ control, element, container }) =>
      element ? this.findFieldBelow(control, element) : this.findFirstFieldOfNextElement(container, 0),
    );
  }

  onqelup(event: ControlEvent): void {
    this._moveByArrowKey(event, ({ control, element, form, index }) =>
      element ? this.findFieldAbove(control, element) : this.findLastFieldOfLastElementInPrevContainer(form, index - 1),
    );
  }

  onqelhome(event: ControlEvent): void {
    this._moveByArrowKey(event, ({ form, index }) => this.findFirstFieldOfFirstElementInNextContainer(form, index));
  }

  onqeltop(event: ControlEvent): void {
    this._moveByArrowKey(event, ({ form }) => this.findFirstFieldOfForm(form));
  }

  onqelend(event: ControlEvent): void {
    this._moveByArrowKey(event, ({ form, index }) => this.findLastFieldOfLastElementInPrevContainer(form, index));
  }

  onqelbottom(event: ControlEvent): void {
    this._moveByArrowKey(event, ({ form }) =>
      this.findLastFieldOfLastElementInPrevContainer(form, form.getFormContainers().length - 1),
    );
  }

  onqelexpand(event: ControlEvent): void {
    this._expandContainer(event, true);
  }

  onqelcollapse(event: ControlEvent): void {
    this._expandContainer(event, false);
  }

  onqelskipforward(event: ControlEvent): void {
    this._move(event, ({ form, index }) => this.findFirstFieldOfFirstElementInNextContainer(form, index + 1));
  }

  onqelskipback(event: ControlEvent): void {
    this._move(event, ({ form, index }) => this._findFirstFieldOfNearestContainer(form, index - 1));
  }

  /** Chooses the field that F6 goes to, when the focus enters the form or moves on from one of its fields. */
  onBeforeFastNavigationFocus(event: FastNavigationEvent): void {
    const form = this._getForm();
    if (containsOrEquals(this.getDomRef(), event.source)) {
      event.srcControl = owningControl(event.source) ?? this;
      this[event.forward ? "onqelskipforward" : "onqelskipback"](event);
    } else if (form) {
      goTo(event.forward ? this.findFirstFieldOfForm(form) : this.findFirstFieldOfLastContainerOfForm(form), event);
    }
  }

  navigateForward(event: ControlEvent): void {
    this._move(event, (place) => this._findFieldAfter(place));
  }

  navigateBack(event: ControlEvent): void {
    this._move(event, (place) => this._findFieldBefore(place));
  }

  tabForward(event: ControlEvent): void {
    this._move(event, (place) => tabStopsAround(place.control).next ?? this._findFieldAfter(place, true));
  }

  tabBack(event: ControlEvent): void {
    this._move(event, (place) => tabStopsAround(place.control).previous ?? this._findFieldBefore(place, true));
  }

  private _moveByArrowKey(event: ControlEvent, findTarget: (from: Place) => Found): void {
    if (hasArrowKeys()) this._move(event, findTarget);
  }

  private _move(event: ControlEvent, findTarget: (from: Place) => Found): void {
    const place = placeOf(this.findElement(event.srcControl));
    goTo(place && findTarget(place), event);
  }

  private _expandContainer(event: ControlEvent, expanded: boolean): void {
    const container = placeOf(this.findElement(event.srcControl))?.container;
    if (!container?.getExpandable()) return;
    container.setExpanded(expanded);
    if (!expanded) delayedCall(0, null, () => catchLostFocus(container));
  }

  // Finding fields

  findElement(control: Element): Locator {
    return locate(control);
  }

  findNextFieldOfElement(element: FormElement, startIndex: number, tabOnly?: boolean): Found {
    return this._findField(element, onFrom(element.getFields(), startIndex), firstFocusable, tabOnly);
  }

  findPrevFieldOfElement(element: FormElement, startIndex: number, tabOnly?: boolean): Found {
    return this._findField(element, backFrom(element.getFields(), startIndex), lastFocusable, tabOnly);
  }

  findFirstFieldOfNextElement(container: FormContainer, startIndex: number, tabOnly?: boolean): Found {
    const elements = onFrom(container.getFormElements(), startIndex);
    return firstFound(elements, (element) => this.findNextFieldOfElement(element, 0, tabOnly));
  }

  findLastFieldOfPrevElement(container: FormContainer, startIndex: number, tabOnly?: boolean): Found {
    const elements = backFrom(container.getFormElements(), startIndex);
    return firstFound(elements, (element) => this.findPrevFieldOfElement(element, Infinity, tabOnly));
  }

  findFirstFieldOfFirstElementInNextContainer(form: Form, startIndex: number, tabOnly?: boolean): Found {
    const containers = onFrom(form.getFormContainers(), startIndex);
    return firstFound(containers, (container) => this.findFirstFieldOfNextElement(container, 0, tabOnly));
  }

  /** Finds the first field of the container at the index. Looks into no other container. */
  findFirstFieldOfFirstElementInPrevContainer(form: Form, index: number): Found {
    const container = form.getFormContainers()[index];
    return container && this.findFirstFieldOfNextElement(container, 0);
  }

  findLastFieldOfLastElementInPrevContainer(form: Form, index: number, tabOnly?: boolean): Found {
    const containers = backFrom(form.getFormContainers(), index);
    return firstFound(containers, (container) => this.findLastFieldOfPrevElement(container, Infinity, tabOnly));
  }

  findFirstFieldOfForm(form: Form): Found {
    return this.findFirstFieldOfFirstElementInNextContainer(form, 0);
  }

  findFirstFieldOfLastContainerOfForm(form: Form): Found {
    return this._findFirstFieldOfNearestContainer(form, Infinity);
  }

  /**
   * Finds the field of `element` for a vertical move that starts at the field with this index and this offset in the
   * page.
   */
  findFieldOfElement(element: FormElement, startIndex: number, _left?: number): Found {
    return this.findPrevFieldOfElement(element, startIndex) ?? this.findNextFieldOfElement(element, startIndex + 1);
  }

  findFieldBelow(control: Element, element: FormElement): Found {
    const place = placeOf({ rootControl: control, element });
    if (!place) return undefined;
    return (
      this._findFieldInColumn(place, onFrom(place.container.getFormElements(), place.elementIndex + 1)) ??
      this.findFirstFieldOfFirstElementInNextContainer(place.form, place.index + 1)
    );
  }

  findFieldAbove(control: Element, element: FormElement): Found {
    const place = placeOf({ rootControl: control, element });
    if (!place) return undefined;
    return (
      this._findFieldInColumn(place, backFrom(place.container.getFormElements(), place.elementIndex - 1)) ??
      this.findLastFieldOfLastElementInPrevContainer(place.form, place.index - 1)
    );
  }

  /** Returns the control's focus node, if that is in the page and can take the focus. */
  _getDomRef(control: Control): Found {
    const node = control.getDomRef() && control.getFocusDomRef();
    return node && isFocusable(node) ? node : undefined;
  }

  /** @internal */
  protected _getFieldNode(field: Control, tabOnly?: boolean): Found {
    const node = field.prop("enabled") === false ? undefined : this._getDomRef(field);
    return node && (!tabOnly || (isTabbable(node) && !isLocked(field))) ? node : undefined;
  }

  /** Finds the first of the fields that takes the focus. For a group of controls, `findInside` picks one of its nodes. */
  private _findField(
    element: FormElement,
    fields: Control[],
    findInside: typeof firstFocusable,
    tabOnly?: boolean,
  ): Found {
    const container = element.getParent<FormContainer>();
    const isShown = element.getVisible() && container?.getVisible() && !isCollapsed(container);
    if (!isShown) return undefined;
    return firstFound(fields, (field) => {
      const node = this._getFieldNode(field, tabOnly);
      const isPassedOver = this._getDomRef(field) && isLocked(field);
      return node || isPassedOver ? node : (findInside(field.getDomRef()) ?? undefined);
    });
  }

  /** Finds the next field in reading order. From an expander, only Tab goes beyond the expander's container. */
  private _findFieldAfter(from: Place, tabOnly?: boolean): Found {
    const { element, fieldIndex, container, elementIndex, form, index } = from;
    const inContainer =
      (element && this.findNextFieldOfElement(element, fieldIndex + 1, tabOnly)) ??
      this.findFirstFieldOfNextElement(container, elementIndex + 1, tabOnly);
    if (inContainer || !(element || tabOnly)) return inContainer;
    return this.findFirstFieldOfFirstElementInNextContainer(form, index + 1, tabOnly);
  }

  private _findFieldBefore(from: Place, tabOnly?: boolean): Found {
    const { element, fieldIndex, container, elementIndex, form, index } = from;
    return (
      (element && this.findPrevFieldOfElement(element, fieldIndex - 1, tabOnly)) ??
      this.findLastFieldOfPrevElement(container, elementIndex - 1, tabOnly) ??
      this.findLastFieldOfLastElementInPrevContainer(form, index - 1, tabOnly)
    );
  }

  private _findFieldInColumn({ control, fieldIndex }: Place, elements: FormElement[]): Found {
    const left = control.$().offset()?.left;
    return firstFound(elements, (element) => this.findFieldOfElement(element, Math.max(fieldIndex, 0), left));
  }

  /** Finds the first field of a container, searching backwards from the container at the index. */
  private _findFirstFieldOfNearestContainer(form: Form, startIndex: number): Found {
    const indexes = backFrom([...form.getFormContainers().keys()], startIndex);
    return firstFound(indexes, (index) => this.findFirstFieldOfFirstElementInPrevContainer(form, index));
  }
}

/** Focuses the target and prevents the key's default. Without a target, the key keeps its usual meaning. */
function goTo(target: Found, event: ControlEvent): void {
  if (!target) return;
  focus(target);
  event.preventDefault();
}

/**
 * Moves the focus to the expander if collapsing has hidden the focused field, so that the keys can expand the container
 * again.
 */
function catchLostFocus(container: FormContainer): void {
  const node = document.activeElement;
  if (node === document.body || !$(node ?? []).is(":visible")) container._oExpandButton?.focus();
}
