import { declareClass, type Optional, published, typed } from "../../base/classes";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { encodeHTML } from "../../kit/encoders";
import type { ControlEvent } from "../../kit/events";
import type { ListType } from "../enums";
import Link from "../link/Link";
import ListItemBase from "../list/items/ListItemBase";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { libraryText } from "../shared/texts";
import { iconOrPlaceholder } from "./figure";

/** An entry of a feed: who wrote it, what and when. A long text is cut, with a link that expands it in place. */
@published
export default class FeedListItem extends declareClass(ListItemBase, "qel.m.FeedListItem", {
  library: "qel.m",
  properties: {
    /** The sender's picture or icon; by default a placeholder. */
    icon: { type: "qel.ui.core.URI", group: "Data" },
    /** Shown in place of `icon` while the item is pressed. */
    activeIcon: { type: "qel.ui.core.URI", group: "Data" },
    sender: { type: "string", group: "Data" },
    text: { type: "string", group: "Data" },
    info: { type: "string", group: "Data" },
    timestamp: { type: "string", group: "Data" },
    /** Whether the sender is a link that fires `senderPress`. */
    senderActive: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Whether the icon fires `iconPress`. */
    iconActive: { type: "boolean", group: "Behavior", defaultValue: true },
    iconDensityAware: { type: "boolean", defaultValue: true },
    showIcon: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The length of the collapsed text. 0 means 300 on phones and 500 elsewhere. */
    maxCharacters: { type: "int", group: "Behavior" },
  },
  events: {
    /** The sender's link was pressed. As in `iconPress`, `domRef` is the node at which a popup may open. */
    senderPress: { parameters: { domRef: { type: typed<HTMLElement | null>("string") } } },
    iconPress: { parameters: { domRef: { type: typed<HTMLElement | null>("string") } } },
  },
}) {
  static _oRb = getCore().getLibraryResourceBundle("qel.m");
  static _nMaxCharactersMobile = 300;
  static _nMaxCharactersDesktop = 500;
  static _sTextShowMore = libraryText("TEXT_SHOW_MORE");
  static _sTextShowLess = libraryText("TEXT_SHOW_LESS");

  private _oImageControl?: ImageControl;
  private _oLinkControl?: Link;
  private _oLinkExpandCollapse?: Link;
  private _bTextExpanded?: boolean;
  /** The limit, the whole text and the collapsed text at the last rendering. */
  declare _nMaxCollapsedLength: number;
  declare _sFullText: string;
  declare _sShortText: string;

  override exit(): void {
    this._oLinkControl?.destroy();
    this._oImageControl?.destroy();
    this._oLinkExpandCollapse?.destroy();
    super.exit();
  }

  /** Sets the row's type. Navigation becomes Active, since a feed entry has no arrow. */
  override setType(type: Optional<ListType>): this {
    return super.setType(type === "Navigation" ? "Active" : type);
  }

  override ontap(event: ControlEvent): void {
    const pressable = [
      this.getIconActive() && this._oImageControl,
      this.getSenderActive() && this._oLinkControl,
      this._oLinkExpandCollapse,
    ];
    if (!pressable.some((control) => control && control.getId() === event.srcControl?.getId())) super.ontap(event);
  }

  override _activeHandlingInheritor(): void {
    if (this.getActiveIcon()) this._oImageControl?.setSrc(this.getActiveIcon());
  }

  override _inactiveHandlingInheritor(): void {
    this._oImageControl?.setSrc(iconOrPlaceholder(this.getIcon()));
  }

  _getImageControl(): ImageControl | undefined {
    const properties = {
      src: iconOrPlaceholder(this.getIcon()),
      alt: this.getSender(),
      tooltip: this.getIconActive() ? this.getSender() : undefined,
      densityAware: this.getIconDensityAware(),
      decorative: !this.getIconActive(),
    };
    const id = `${this.getId()}-icon`;
    const image = ImageHelper.getImageControl(id, this._oImageControl, this, properties, ["qelMFeedListItemImage"]);
    if (!this.getIconActive()) image?.detachEvent("press", this._onIconPress, this);
    else if (!image?.hasListeners("press")) image?.attachEvent("press", this._onIconPress, this);
    return (this._oImageControl = image);
  }

  private _onIconPress(): void {
    this.fireIconPress({ domRef: this._oImageControl?.getDomRef() });
  }

  _getLinkSender(withColon?: boolean): Link {
    const link = (this._oLinkControl ??= this._createLink(() => this.fireSenderPress({ domRef: link.getDomRef() })));
    link.setProperty("text", this.getSender() + (withColon ? FeedListItem._oRb.getText("COLON") : ""), true);
    return link.setProperty("enabled", this.getSenderActive(), true);
  }

  _getLinkExpandCollapse(): Link {
    if (!this._oLinkExpandCollapse) {
      this._oLinkExpandCollapse = this._createLink(() => this._toggleTextExpanded());
      this._oLinkExpandCollapse.setText(FeedListItem._sTextShowMore);
      this._bTextExpanded = false;
    }
    return this._oLinkExpandCollapse;
  }

  private _createLink(press: () => void): Link {
    return new Link({ press }).setParent(this, null, true);
  }

  /** Tells whether the text is longer than its limit, and remembers both. */
  _checkTextIsExpandable(): boolean {
    const fallback = Device.system.phone ? FeedListItem._nMaxCharactersMobile : FeedListItem._nMaxCharactersDesktop;
    this._nMaxCollapsedLength = this.getMaxCharacters() || fallback;
    this._sFullText = this.getText();
    return this._sFullText.length > this._nMaxCollapsedLength;
  }

  /** Returns the text cut to the limit, at the last blank within it if there is one. */
  _getCollapsedText(): string {
    const start = this._sFullText.slice(0, Math.max(this._nMaxCollapsedLength, 0));
    const lastBlank = start.lastIndexOf(" ");
    return (this._sShortText = lastBlank > 0 ? start.slice(0, lastBlank) : start);
  }

  /**
   * Returns what an expandable text shows now, and what stands between that and the link.
   * @internal
   */
  _getShownText(): { text: string; dots: string } {
    const collapsed = this._getCollapsedText();
    return this._bTextExpanded ? { text: this._sFullText, dots: "  " } : { text: collapsed, dots: " ... " };
  }

  _toggleTextExpanded(): void {
    this._bTextExpanded = !this._bTextExpanded;
    const { text, dots } = this._getShownText();
    this.$("realtext").html(text.split("\n").map(encodeHTML).join("<br>"));
    this.$("threeDots").text(dots);
    this._oLinkExpandCollapse?.setText(this._bTextExpanded ? FeedListItem._sTextShowLess : FeedListItem._sTextShowMore);
  }
}
