import { declareClass, published } from "../../../base/classes";
import type Control from "../../../core/Control";
import { whenShown } from "../../../core/rendering/whenShown";
import ResizeHandler from "../../../core/ResizeHandler";
import type { ControlEvent } from "../../../kit/events";
import { stretch } from "../../shared/stretching";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import FormLayout from "../FormLayout";
import { firstFound, type Found } from "../navigation";
import { findCrowded, lacksRoomForHalves, lacksRoomForLabels } from "./narrowing";

/** Shows a form as a table of 16 columns, in which containers take the full width or one half. */
@published
export default class GridLayout extends declareClass(FormLayout, "qel.ui.layout.form.GridLayout", {
  library: "qel.ui.layout",
  properties: {
    /** Uses 8 columns, and puts all containers one below the other. */
    singleColumn: { type: "boolean", group: "Misc", defaultValue: false },
  },
}) {
  /** Whether halves have the full width, since there is no room for two side by side. @internal */
  _bStacked?: boolean;
  /** Whether the labels stand above their fields, since a word would be cut beside them. @internal */
  _bLabelsAbove?: boolean;
  /** The ids of the elements whose fields share one cell, since one of them has too little room in its own. @internal */
  _aCrowded?: string[];
  private _sResizeListenerId?: string | null;

  override onBeforeRendering(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
  }

  override exit(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
  }

  /** Takes the expanders out of the tab sequence, so that Tab stops only at fields. */
  override onAfterRendering(): void {
    for (const container of this._getForm()?.getFormContainers() ?? []) {
      if (container.getExpandable()) container._oExpandButton?.$().attr("tabindex", "-1");
    }
    const fit = () => this._fitToWidth();
    this._sResizeListenerId = ResizeHandler.register(this.getDomRef(), fit);
    whenShown(this.getDomRef(), fit);
  }

  private _fitToWidth(): void {
    const describe = () => JSON.stringify([!!this._bStacked, !!this._bLabelsAbove, this._aCrowded ?? []]);
    const before = describe();
    this._bStacked = lacksRoomForHalves(this);
    this._bLabelsAbove = lacksRoomForLabels(this);
    this._aCrowded = findCrowded(this);
    if (describe() !== before) this.invalidate();
  }

  /** Returns whether all containers stand one below the other, in 8 columns. @internal */
  _isSingle(): boolean {
    return this.getSingleColumn() || !!this._bStacked;
  }

  override toggleContainerExpanded(_container: FormContainer): void {
    this.invalidate();
  }

  /** Stretches a field across its cell, whatever width it has been given. */
  override contentOnAfterRendering(element: FormElement, control: Control): void {
    super.contentOnAfterRendering(element, control);
    stretch(control, true);
  }

  /** Renders the whole table again, since one cell's data can move every later cell. */
  override onLayoutDataChange(_event: ControlEvent): void {
    if (this.getDomRef()) this.rerender();
  }

  onqeltabnext(event: ControlEvent): void {
    this[this._isRTL() ? "tabBack" : "tabForward"](event);
  }

  onqeltabprevious(event: ControlEvent): void {
    this[this._isRTL() ? "tabForward" : "tabBack"](event);
  }

  /** Finds the last field that begins no further right than `left`, or else the first. */
  override findFieldOfElement(element: FormElement, startIndex: number, left?: number): Found {
    if (!left) return this.findPrevFieldOfElement(element, startIndex);
    if (!element.getVisible()) return undefined;

    const candidates = element.getFields().filter((field, i) => i === 0 || (field.$().offset()?.left ?? 0) <= left);
    return firstFound(candidates.reverse(), (field) => this._getFieldNode(field));
  }
}
