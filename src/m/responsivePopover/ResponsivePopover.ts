import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import { forwardAggregations, handleAggregations } from "../../base/managed/forwarding";
import { callMethod } from "../../base/managed/members";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import { Lodging } from "../../core/popup/lodging";
import Device from "../../kit/Device";
import { charToUpperCase } from "../../kit/strings";
import type { IBar } from "../bar/BarInPageEnabler";
import type { Opener } from "../popover/Popover";
import { forwardStyleClasses } from "../shared/popupFacade";
import { buttonHandlers, isButtonPlace } from "../shared/popups";
import { DialogForm, type Form, PopoverForm } from "./forms";

const BUTTONS = ["beginButton", "endButton"];

const OPENING = { openBy: { type: typed<Opener | null>("qel.ui.core.Control") } };
/** `origin` is the begin or end button that was tapped, on a phone. */
const CLOSING = { ...OPENING, origin: { type: typed<Control | null>("qel.m.Button") } };

/**
 * A popover that becomes a full-screen dialog on a phone. It has no node of its own: its settings, style classes and
 * children go to the one of the two that it uses.
 */
@published
export default class ResponsivePopover extends declareClass(Control, "qel.m.ResponsivePopover", {
  library: "qel.m",
  properties: {
    /** The side of the opener. Like `modal` and the offsets, this has no effect on a phone. */
    placement: { type: "qel.m.PlacementType", defaultValue: "Right" },
    showHeader: { type: "boolean", defaultValue: true },
    title: { type: "string" },
    /** The icon in the header, shown on a phone only. */
    icon: { type: "qel.ui.core.URI" },
    modal: { type: "boolean" },
    offsetX: { type: "int" },
    offsetY: { type: "int" },
    contentWidth: { type: "qel.ui.core.CSSSize" },
    contentHeight: { type: "qel.ui.core.CSSSize" },
    /** Whether the content scrolls sideways. It scrolls both ways until this or `verticalScrolling` is set. */
    horizontalScrolling: { type: "boolean" },
    verticalScrolling: { type: "boolean" },
    /** Whether the built-in header has a close button on a phone, where there is no outside to tap. */
    showCloseButton: { type: "boolean", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
    customHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    subHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    /** Stands in the footer, as does the end button. */
    beginButton: { type: "qel.m.Button", multiple: false },
    endButton: { type: "qel.m.Button", multiple: false },
    _popup: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
  associations: {
    initialFocus: { type: "qel.ui.core.Control", multiple: false },
  },
  events: {
    beforeOpen: { parameters: OPENING },
    afterOpen: { parameters: OPENING },
    beforeClose: { parameters: CLOSING },
    afterClose: { parameters: CLOSING },
  },
}) {
  /** @internal */
  declare _oForm: Form;
  declare _oControl: Form["oControl"];

  override init(): void {
    this._oForm = Device.system.phone ? new DialogForm(this) : new PopoverForm(this);
    this._oControl = this._oForm.oControl;
    this.setAggregation("_popup", this._oControl, true);

    const lodging = new Lodging();
    this._oControl.attachEvent("beforeOpen", () => lodging.moveIn(this));
    this._oControl.attachEvent("afterClose", () => this.isOpen() || lodging.moveOut());
    // An opening that waits for a closing is announced before that has ended.
    this._oControl.addDelegate({ onBeforeRendering: () => lodging.moveIn(this) });
  }

  /** Does nothing, since the control has no node of its own. */
  override invalidate(): void {}

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    // Scrolling that was switched off equals the default here, and is only known to the popover or dialog.
    for (const name of ["horizontalScrolling", "verticalScrolling"]) {
      clone._oControl.setProperty(name, this._oControl.getProperty(name));
    }
    return cloneForwardedChildren(this, clone, BUTTONS, localIds, options);
  }

  /** Opens the popover at a control or node. A phone shows a dialog, and needs no opener. */
  openBy(opener?: Optional<Opener>): this {
    this._oForm.openBy(opener ?? null);
    return this;
  }

  close(): this {
    this._oControl.close();
    return this;
  }

  /** Tells whether the popover is opening, open or closing. */
  isOpen(): boolean {
    return this._oControl.isOpen();
  }

  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    super.setProperty(name, value, suppressInvalidate);
    const isShared = name !== "visible" && this._oControl.getMetadata().hasProperty(name);
    if (isShared) callMethod(this._oControl, `set${charToUpperCase(name)}`, value);
    return this;
  }

  override setTitle(title: Optional<string>): this {
    super.setTitle(title);
    if (!this.getTitle()) this._oForm.clearTitle?.();
    return this;
  }

  override setShowCloseButton(show: Optional<boolean>): this {
    super.setShowCloseButton(show);
    this._oForm.showCloseButton?.(this.getShowCloseButton());
    return this;
  }

  override setInitialFocus(control: Optional<Control | string>): this {
    super.setInitialFocus(control);
    this._oControl.setAssociation("initialFocus", control, true);
    return this;
  }

  override setTooltip(tooltip: Optional<Control | string>): this {
    super.setTooltip(tooltip);
    this._oControl.setTooltip(this.getTooltip_AsString());
    return this;
  }
}

forwardAggregations(ResponsivePopover.prototype, ["content", "customHeader", "subHeader"], (owner, name) => [
  owner._oControl,
  name,
]);
handleAggregations(ResponsivePopover.prototype, ({ _oForm: form }, name, operation) => {
  if (!isButtonPlace(name)) return undefined;
  const setButton = (button: unknown) => form.setButton(name, isA(button, "qel.m.Button") ? button : null);
  return buttonHandlers(() => form.getButton(name), setButton)[operation];
});
forwardStyleClasses(ResponsivePopover.prototype, (owner) => owner._oControl);
