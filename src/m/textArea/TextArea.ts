import { declareClass, published } from "../../base/classes";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import type { DomEvent } from "../../platform/dom";
import InputBase from "../input/InputBase";

interface TouchBehaviour {
  /** A finger can scroll the text even while the field does not have the focus. */
  INSIDE_SCROLLABLE_WITHOUT_FOCUS: boolean;
  PAGE_NON_SCROLLABLE_AFTER_FOCUS: boolean;
}

export default interface TextArea {
  _behaviour: TouchBehaviour;
}

/** A field of several lines. Its `value` follows every keystroke, and leaving it fires `change`. */
@published
export default class TextArea extends declareClass(InputBase, "qel.m.TextArea", {
  library: "qel.m",
  properties: {
    /** The height in lines. */
    rows: { type: "int", group: "Appearance", defaultValue: 2 },
    /** The width in average characters. `width` wins over it. */
    cols: { type: "int", group: "Appearance", defaultValue: 20 },
    /** The height as a CSS size. It wins over `rows`. */
    height: { type: "qel.ui.core.CSSSize", group: "Appearance" },
    /** 0 means no limit. */
    maxLength: { type: "int", group: "Behavior", defaultValue: 0 },
    /** How long lines are wrapped, and whether a form submits those breaks. */
    wrapping: { type: "qel.ui.core.Wrapping", group: "Behavior" },
  },
  events: {
    /** The user has changed the text. It is also passed as `newValue`. */
    liveChange: { parameters: { value: { type: "string" } } },
  },
}) {
  static readonly _behaviour: TouchBehaviour = {
    INSIDE_SCROLLABLE_WITHOUT_FOCUS: Boolean(Device.os.ios || Device.os.blackberry || Device.browser.chrome),
    PAGE_NON_SCROLLABLE_AFTER_FOCUS: Boolean(Device.os.android) && Device.os.version >= 4.1,
  };

  private _inputProxy!: (event: ControlEvent) => void;
  /** Where the current touch began. Its first move decides its direction. */
  private _oTouch?: { pageX: number; pageY: number; isHorizontal?: boolean };

  override init(): void {
    super.init();
    this._inputProxy = (event) => this._onInput(event);
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    this.bindToInputEvent(this._inputProxy);
    if (Device.support.touch) this._allowTouchScrolling();
  }

  /** Enter breaks the line and commits nothing. */
  override onqelenter(_event: ControlEvent): void {}

  override onValueRevertedByEscape(_value: string): void {
    this._onInput();
  }

  _onInput(_event?: ControlEvent): void {
    const text = this._enforceMaxLength();
    if (text === this.getValue()) return;
    this._storeTypedText(text);
    this._fireLiveChange(this.getValue());
  }

  /** Lets a finger scroll the text inside a page that does its own scrolling, and so prevents every unmarked touch move. */
  private _allowTouchScrolling(): void {
    const field = this.$("inner");
    if (this._behaviour.INSIDE_SCROLLABLE_WITHOUT_FOCUS) {
      field.on("touchstart", (event: DomEvent) => this._onTouchStart(event));
      field.on("touchmove", (event: DomEvent) => this._onTouchMove(event));
    } else if (this._behaviour.PAGE_NON_SCROLLABLE_AFTER_FOCUS) {
      field.on("touchmove", (event: DomEvent) => {
        if (field[0] === document.activeElement) event.stopPropagation();
      });
    }
  }

  _onTouchStart(event: DomEvent): void {
    const { pageX, pageY } = event.touches[0];
    this._oTouch = { pageX, pageY };
    event.setMarked("swipestartHandled");
  }

  /** Claims a move that scrolls the text. One beyond either end is left to the page, so that nothing bounces. */
  _onTouchMove(event: DomEvent): void {
    const field = this.getDomRef("inner");
    const start = this._oTouch;
    if (!field || !start) return;

    const down = event.touches[0].pageY - start.pageY;
    const isAtTop = field.scrollTop <= 0;
    const isAtBottom = field.scrollTop + field.clientHeight >= field.scrollHeight;
    const isAtEnd = (isAtTop && down > 0) || (isAtBottom && down < 0);
    start.isHorizontal ??= Math.abs(down) < Math.abs(event.touches[0].pageX - start.pageX);
    if (start.isHorizontal || !isAtEnd) event.setMarked();
  }
}

TextArea.prototype._behaviour = TextArea._behaviour;
