import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import Popup, { type Duration } from "../../core/popup/Popup";
import { getBlockLayer } from "../../core/popup/stacking";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { delayedCall } from "../../kit/timers";
import { $, type ElementSet } from "../../platform/dom";
import BusyIndicator from "../busyIndicator/BusyIndicator";
import Button from "../button/Button";
import { isFullyOpen, isShown, placeAfterRendering, windowHeight } from "../shared/popups";
import { libraryText } from "../shared/texts";
import Label from "../text/Label";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";

const BLOCK_LAYER_CLASS = "qelMDialogBLyInit";
const SMALL_CLASS = "qelMBsyDSmall";
const OPEN_RETRY_MS = 50;

/** Blocks the page while the application is busy. It opens and closes at once, and a navigation leaves it open. */
@published
export default class BusyDialog extends declareClass(Control, "qel.m.BusyDialog", {
  library: "qel.m",
  properties: {
    text: { type: "string", group: "Appearance" },
    title: { type: "string", group: "Appearance" },
    /** A picture that turns in place of the arc. This and the next four reach the indicator only when they are set. */
    customIcon: { type: "qel.ui.core.URI", group: "Appearance" },
    /** Milliseconds per turn; 0 for a picture that moves by itself. */
    customIconRotationSpeed: { type: "int", group: "Appearance", defaultValue: 1000 },
    customIconDensityAware: { type: "boolean", defaultValue: true },
    customIconWidth: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "30px" },
    customIconHeight: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "44px" },
    cancelButtonText: { type: "string", group: "Misc" },
    showCancelButton: { type: "boolean", group: "Appearance", defaultValue: false },
  },
  aggregations: {
    _busyLabel: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _busyIndicator: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _toolbar: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _cancelButton: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
  events: {
    /** `cancelPressed` is true after the cancel button and after Escape. */
    close: { parameters: { cancelPressed: { type: "boolean" } } },
  },
}) {
  declare _busyIndicator: BusyIndicator;
  declare _oLabel?: Label;
  declare _oButton?: Button;
  /** Holds the cancel button, except on a phone. */
  declare _oButtonToolBar?: Toolbar;
  /** The window's height at the last sizing. */
  declare private iOldWinHeight: number;
  declare private _oPopup: Popup | null;
  declare private _fOrientationChange: () => void;
  /** Whether a call of `open` is still waiting for the page and the core. */
  declare private _bOpenRequested?: boolean;

  override init(): void {
    this._busyIndicator = new BusyIndicator(`${this.getId()}-busyInd`, { visible: false }).addStyleClass("qelMBsyInd");
    this._busyIndicator.setTooltip(getCore().getLibraryResourceBundle("qel.ui.core").getText("BUSY_TEXT"));
    this.setAggregation("_busyIndicator", this._busyIndicator, true);
    this.iOldWinHeight = 0;
    this._oPopup = this._createPopup();
    this._fOrientationChange = () => this._reposition();
  }

  private _createPopup(): Popup {
    const popup = new Popup().setShadow(false).setModal(true, BLOCK_LAYER_CLASS);
    popup.setAnimations(this.openAnimation, this.closeAnimation);
    popup._applyPosition = (position) => {
      this._setDimensions();
      // The middle of a long document may be far from that of the window.
      Popup.prototype._applyPosition.call(popup, { ...position, of: window });
    };
    popup._showBlockLayer = () => {
      Popup.prototype._showBlockLayer.call(popup);
      getBlockLayer().addClass(BLOCK_LAYER_CLASS);
    };
    popup._hideBlockLayer = () => {
      getBlockLayer().removeClass(BLOCK_LAYER_CLASS).css("top", "");
      Popup.prototype._hideBlockLayer.call(popup);
    };
    if (Device.system.desktop) Object.assign(popup, { onqelescape: (event: ControlEvent) => this._onEscape(event) });
    return popup.attachOpened(this._handleOpened, this).attachClosed(this._handleClosed, this);
  }

  override onAfterRendering(): void {
    placeAfterRendering(this, this._oPopup);
  }

  override exit(): void {
    this._oPopup?.destroy();
    this._oPopup = null;
    this._handleClosed();
  }

  // Opening and closing

  /** Opens the dialog, as soon as the core is ready. */
  open(): this {
    log.debug(`qel.m.BusyDialog.open called at ${Date.now()}`);
    if (this._oPopup?.isOpen()) return this;
    this._oPopup?.setContent(this).setPosition("center center", "center center", document, "0 0", "fit");
    this._bOpenRequested = true;
    this._openWhenReady();
    return this;
  }

  private _openWhenReady(): void {
    if (!this._bOpenRequested) return;
    if (document.body && getCore().isInitialized()) {
      this._bOpenRequested = false;
      this._oPopup?.open();
    } else {
      delayedCall(OPEN_RETRY_MS, this, this._openWhenReady);
    }
  }

  /** Closes the dialog and fires `close`. An opening that is still waiting is withdrawn without an event. */
  close(fromCancelButton?: boolean): this {
    this._bOpenRequested = false;
    if (!isShown(this._oPopup)) return this;
    log.debug(`qel.m.BusyDialog.close called at ${Date.now()}`);
    this._oPopup?.close();
    this._busyIndicator.setVisible(false);
    return this.fireClose({ cancelPressed: Boolean(fromCancelButton) });
  }

  openAnimation(_root: ElementSet, _duration: Duration, done: () => void): void {
    done();
  }

  closeAnimation(_root: ElementSet, _duration: Duration, done: () => void): void {
    done();
  }

  private _handleOpened(): void {
    this._busyIndicator.setVisible(true);
    // Without a cancel button the keys would go on reaching the page behind.
    if (!containsOrEquals(this.getDomRef(), document.activeElement)) this.focus();
    // Android reports a change of orientation before the window has its new size.
    $(window).on("resize", this._fOrientationChange);
  }

  private _handleClosed(): void {
    $(window).off("resize", this._fOrientationChange);
  }

  private _onEscape(event: ControlEvent): void {
    this.close(true);
    event.stopPropagation();
  }

  // Size

  _reposition(): void {
    const popup = this._oPopup;
    if (popup?._oLastPosition && isFullyOpen(popup)) popup._applyPosition(popup._oLastPosition);
  }

  /**
   * Fits the dialog into the window. Whether it is too low is checked only when the height changes in the direction
   * that matters.
   */
  private _setDimensions(): void {
    const height = windowHeight();
    const root = this.$().css({ left: "0px", top: "0px", maxHeight: height });
    const hasGrown = height > this.iOldWinHeight;
    if (this.iOldWinHeight === 0 || hasGrown === root.hasClass(SMALL_CLASS)) {
      const isTooLow = height < (root.get(0)?.scrollHeight ?? 0);
      root.toggleClass(SMALL_CLASS, isTooLow);
      if (!isTooLow) root.css("width", "18.75em");
    }
    this.iOldWinHeight = height;
  }

  // Settings

  override setText(text: Optional<string>): this {
    this.setProperty("text", text, true);
    if (!this._oLabel) {
      this._oLabel = new Label(`${this.getId()}-busyLabel`, { textAlign: "Center" });
      this._oLabel.addStyleClass("qelMBusyDialogLabel");
      // An open dialog has to be rendered with its new label.
      this.setAggregation("_busyLabel", this._oLabel, !isShown(this._oPopup));
    }
    this._oLabel.setText(this.getText());
    this.$().toggleClass("qelMBusyDialogSimple", this._isSimple());
    this._reposition();
    return this;
  }

  /** Tells whether there is nothing to show but the indicator. @internal */
  _isSimple(): boolean {
    return !this.getText() && !this.getTitle() && !this.getShowCancelButton();
  }

  override setCustomIcon(src: Optional<string>): this {
    this.setProperty("customIcon", src, true);
    this._busyIndicator.setCustomIcon(src);
    return this;
  }

  override setCustomIconRotationSpeed(speed: Optional<number>): this {
    this.setProperty("customIconRotationSpeed", speed, true);
    this._busyIndicator.setCustomIconRotationSpeed(speed ?? null);
    return this;
  }

  override setCustomIconDensityAware(densityAware: Optional<boolean>): this {
    this.setProperty("customIconDensityAware", densityAware, true);
    this._busyIndicator.setCustomIconDensityAware(densityAware);
    return this;
  }

  override setCustomIconWidth(width: Optional<string>): this {
    this.setProperty("customIconWidth", width, true);
    this._busyIndicator.setCustomIconWidth(width);
    return this;
  }

  override setCustomIconHeight(height: Optional<string>): this {
    this.setProperty("customIconHeight", height, true);
    this._busyIndicator.setCustomIconHeight(height);
    return this;
  }

  override setShowCancelButton(show: Optional<boolean>): this {
    super.setShowCancelButton(show);
    if (this.getShowCancelButton()) this._oButton ??= this._createCancelButton();
    return this;
  }

  override setCancelButtonText(text: Optional<string>): this {
    this.setProperty("cancelButtonText", text, true);
    (this._oButton ??= this._createCancelButton()).setText(this._getCancelText());
    return this;
  }

  private _getCancelText(): string {
    return this.getCancelButtonText() || libraryText("BUSYDIALOG_CANCELBUTTON_TEXT");
  }

  private _createCancelButton(): Button {
    const id = this.getId();
    const button = new Button(`${id}busyCancelBtn`, { type: "Transparent", press: () => this.close(true) });
    button.setText(this._getCancelText()).addStyleClass("qelMDialogBtn");
    if (Device.system.phone) {
      this.setAggregation("_cancelButton", button.addStyleClass("qelMDialogBtnPhone"), true);
      return button;
    }

    const toolbar = new Toolbar(`${id}-toolbar`, { content: [new ToolbarSpacer(`${id}-toolbarspacer`), button] });
    toolbar.addStyleClass("qelMTBNoBorders").addStyleClass("qelMBusyDialogFooter").applyTagAndContextClassFor("footer");
    this._oButtonToolBar = toolbar;
    this.setAggregation("_toolbar", toolbar, true);
    return button;
  }
}
