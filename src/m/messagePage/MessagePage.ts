import { declareClass, type Optional, published } from "../../base/classes";
import { cloneChildrenInto } from "../../base/managed/forwardedClone";
import { withoutWriteBack } from "../../base/managed/valueFlow";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type { TextDirection } from "../../core/enums";
import IconPool from "../../core/icon/IconPool";
import type Bar from "../bar/Bar";
import type { IBar } from "../bar/BarInPageEnabler";
import type Link from "../link/Link";
import Page from "../page/Page";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { libraryText } from "../shared/texts";
import Text from "../text/Text";

/** Sets the text of an inner control. A custom link may have a binding of its own, whose data must not change. */
function showText(control: Text | Link | undefined, text: string): void {
  if (control) withoutWriteBack(control, "text", () => control.setText(text));
}

/** A page with one centred message, for when there is nothing else to show. No setter renders it again as a whole. */
@published
export default class MessagePage extends declareClass(Control, "qel.m.MessagePage", {
  library: "qel.m",
  properties: {
    /** The message. Like the description, it defaults to the library's text in the language at construction. */
    text: { type: "string", group: "Misc", defaultValue: "No matching items found." },
    description: { type: "string", group: "Misc", defaultValue: "Check the filter settings." },
    title: { type: "string", group: "Misc", defaultValue: null },
    showHeader: { type: "boolean", group: "Appearance", defaultValue: true },
    showNavButton: { type: "boolean", group: "Appearance", defaultValue: false },
    /** An icon or an image; empty for none. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: "qel-icon://documents" },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  aggregations: {
    /**
     * A link in place of the text. The first rendering moves it into the inner page; one that is set later is not
     * shown.
     */
    customText: { type: "qel.m.Link", multiple: false },
    /** A link in place of the description, treated like `customText`. */
    customDescription: { type: "qel.m.Link", multiple: false },
    _page: { type: "qel.m.Page", multiple: false, visibility: "hidden" },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: { navButtonPress: {} },
}) {
  declare private _oPage: Page;
  declare private _oText?: Text | Link;
  declare private _oDescription?: Text | Link;
  declare private _oIconControl?: ImageControl;

  override init(): void {
    this._oPage = new Page({ showHeader: this.getShowHeader(), navButtonPress: () => this.fireNavButtonPress() });
    this.setAggregation("_page", this._oPage);
    this.setProperty("text", libraryText("MESSAGE_PAGE_TEXT"), true);
    this.setProperty("description", libraryText("MESSAGE_PAGE_DESCRIPTION"), true);
  }

  override onBeforeRendering(): void {
    if (!this._oText || !this._oDescription) this._addPageContent();
  }

  override exit(): void {
    this.destroyAggregation("_page", true);
    this._oText = this._oDescription = this._oIconControl = undefined;
  }

  /** Clones the page, including custom links that have moved into the inner page. */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const asLink = (control?: Text | Link) => (control instanceof Text ? null : control);
    const links = { customText: asLink(this._oText), customDescription: asLink(this._oDescription) };
    return cloneChildrenInto(this, super.clone(idSuffix, localIds, options), links, localIds, options);
  }

  override setTitle(title: Optional<string>): this {
    this.setProperty("title", title, true);
    this._oPage.setTitle(title);
    return this;
  }

  override setText(text: Optional<string>): this {
    this.setProperty("text", text, true);
    showText(this._oText, this.getText());
    return this;
  }

  override setDescription(description: Optional<string>): this {
    this.setProperty("description", description, true);
    showText(this._oDescription, this.getDescription());
    return this;
  }

  override setShowHeader(show: Optional<boolean>): this {
    this.setProperty("showHeader", show, true);
    this._oPage.setShowHeader(show);
    return this;
  }

  override setShowNavButton(show: Optional<boolean>): this {
    this.setProperty("showNavButton", show, true);
    this._oPage.setShowNavButton(show);
    return this;
  }

  override setTextDirection(direction: Optional<TextDirection>): this {
    this.setProperty("textDirection", direction, true);
    this._oText?.setTextDirection(direction);
    this._oDescription?.setTextDirection(direction);
    return this;
  }

  override setIcon(uri: Optional<string>): this {
    const previous = this.getIcon();
    const icon = this.setProperty("icon", uri, true).getIcon();
    if (!this._oText || icon === previous) return this;

    if (icon && this._oIconControl && IconPool.isIconURI(icon) === IconPool.isIconURI(previous)) {
      this._oIconControl.setSrc(icon);
    } else {
      this._oIconControl?.destroy();
      this._oPage.insertContent(this._getIconControl(), 0);
    }
    return this;
  }

  _addPageContent(): void {
    this._oText = this.getCustomText() ?? this._createText(this.getText());
    this._oDescription = this.getCustomDescription() ?? this._createText(this.getDescription());
    this._oPage.addContent(this._getIconControl());
    this._oPage.addContent(this._oText.addStyleClass("qelMMessagePageMainText"));
    this._oPage.addContent(this._oDescription.addStyleClass("qelMMessagePageDescription"));
  }

  private _createText(text: string): Text {
    return new Text({ textAlign: "Center", textDirection: this.getTextDirection() }).setText(text);
  }

  /** Creates a new control for the icon, without a parent. Returns nothing if there is no icon. */
  _getIconControl(): ImageControl | undefined {
    const src = this.getIcon();
    const id = `${this.getId()}-pageIcon`;
    this._oIconControl = src ? ImageHelper.getImageControl(id, null, this, { src, height: "8rem" }) : undefined;
    this._oIconControl?.addStyleClass("qelMMessagePageIcon").setParent(null);
    return this._oIconControl;
  }

  /** Returns the inner page's header, which is made if need be. */
  _getAnyHeader(): IBar {
    return this._oPage._getAnyHeader();
  }

  _getInternalHeader(): Bar | null {
    return this._oPage.getAggregation<Bar>("_internalHeader");
  }
}
