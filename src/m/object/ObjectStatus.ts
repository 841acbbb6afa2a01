import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";

/** A status of an object: a title, an icon and a text in the colour of a value state. An empty one renders nothing. */
@published
export default class ObjectStatus extends declareClass(Control, "qel.m.ObjectStatus", {
  library: "qel.m",
  interfaces: ["qel.ui.core.IShrinkable"],
  properties: {
    /** Stands before the status, with a colon. */
    title: { type: "string", group: "Misc", defaultValue: null },
    text: { type: "string", group: "Misc", defaultValue: null },
    state: { type: "qel.ui.core.ValueState", group: "Misc", defaultValue: "None" },
    /** An icon URI or the address of an image. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: null },
    /** Whether an image is asked for in the screen's density. */
    iconDensityAware: { type: "boolean", group: "Appearance", defaultValue: true },
    /** The direction of the text; the title follows the page. */
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
  },
}) {
  private _oImageControl?: ImageControl;

  override exit(): void {
    this._oImageControl?.destroy();
    this._oImageControl = undefined;
  }

  _isEmpty(): boolean {
    return !this.getText().trim() && !this.getIcon().trim() && !this.getTitle().trim();
  }

  _getImageControl(): ImageControl | undefined {
    const settings = { src: this.getIcon(), densityAware: this.getIconDensityAware() };
    this._oImageControl = ImageHelper.getImageControl(`${this.getId()}-icon`, this._oImageControl, this, settings);
    return this._oImageControl;
  }

  override setTitle(title: Optional<string>): this {
    return this._setShownText("title", title, ".qelMObjStatusTitle", ":");
  }

  override setText(text: Optional<string>): this {
    return this._setShownText("text", text, ".qelMObjStatusText");
  }

  /** Sets the title or the text in place. Renders again only if its element has to come or go. */
  private _setShownText(property: string, value: Optional<string>, selector: string, suffix = ""): this {
    const text = this.validateProperty(property, value);
    const span = this.$().children(selector);
    const inPlace = span.length > 0 && text.trim() !== "";
    if (inPlace) span.text(text + suffix);
    return this.setProperty(property, text, inPlace);
  }
}
