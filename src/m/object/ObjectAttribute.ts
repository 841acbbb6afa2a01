import { declareClass, isA, published, typed } from "../../base/classes";
import Control from "../../core/Control";
import { TextDirection } from "../../core/enums";
import type { ControlEvent } from "../../kit/events";
import Text from "../text/Text";
import { opposesPage } from "./direction";

const LEFT_TO_RIGHT_MARK = "\u200e";
const RIGHT_TO_LEFT_MARK = "\u200f";

/** One line about an object: a title, a colon and a text, which may act as a link. An empty one renders nothing. */
@published
export default class ObjectAttribute extends declareClass(Control, "qel.m.ObjectAttribute", {
  library: "qel.m",
  properties: {
    title: { type: "string", group: "Misc", defaultValue: null },
    text: { type: "string", group: "Misc", defaultValue: null },
    /** Whether the text can be pressed. */
    active: { type: "boolean", group: "Misc", defaultValue: null },
    /** The direction of the text; the title follows the page. */
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  aggregations: {
    _textControl: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
  events: {
    /** The active attribute was pressed. `domRef` is its root element, at which a popover may open. */
    press: { parameters: { domRef: { type: typed<HTMLElement | null>("string") } } },
  },
}) {
  declare private _oTextControl: Text;

  override init(): void {
    this._oTextControl = new Text();
    this.setAggregation("_textControl", this._oTextControl);
  }

  _isEmpty(): boolean {
    return !this.getText().trim() && !this.getTitle().trim();
  }

  /** Returns the control that shows title and text as one. An attribute in an object header does not use it. */
  _getUpdatedTextControl(): Text {
    const title = this.getTitle() && `${this.getTitle()}: `;
    const mark = this._getDirectionMark();
    return this._oTextControl
      .setProperty("text", title + mark + this.getText() + mark, true)
      .setProperty("maxLines", this._isOnOneLine() ? 1 : 2, true);
  }

  private _getDirectionMark(): string {
    if (!opposesPage(this.getTextDirection())) return "";
    return this.getTextDirection() === TextDirection.LTR ? LEFT_TO_RIGHT_MARK : RIGHT_TO_LEFT_MARK;
  }

  private _isOnOneLine(): boolean {
    const parent = this.getParent();
    return isA(parent, "qel.m.ObjectListItem") || (this._isInHeader() && parent?.getProperty("responsive") === true);
  }

  /** @internal */
  _isInHeader(): boolean {
    return isA(this.getParent(), "qel.m.ObjectHeader");
  }

  /** @internal Returns the text, at which popups dock: the root is as wide as its column. */
  getPopupAnchorDomRef(): HTMLElement | null {
    return this.getDomRef("text") ?? this._oTextControl.getDomRef();
  }

  /** Fires `press` for a tap on the text, but not on the empty rest of the root. */
  ontap(event: ControlEvent): void {
    if (event.target.id !== this.getId()) this._press();
  }

  onqelenter(): void {
    this._press();
  }

  onqelspace(event: ControlEvent): void {
    if (this.getActive()) event.preventDefault();
    this._press();
  }

  ontouchstart(event: ControlEvent): void {
    if (this.getActive()) event.setMarked();
  }

  private _press(): void {
    if (this.getActive()) this.firePress({ domRef: this.getDomRef() });
  }
}
