import { declareClass, type Optional, published, typed } from "../../base/classes";
import Control from "../../core/Control";
import IconPool from "../../core/icon/IconPool";
import { renderControlsInto } from "../../core/rendering/inPlace";
import type { ControlEvent } from "../../kit/events";
import Link from "../link/Link";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import Text from "../text/Text";

const BADGE_ICONS = { attachments: "attachment", notes: "notes", people: "group" };

type Badge = keyof typeof BADGE_ICONS;

/** Names an object: a bold title, which may act as a link, with badges beside it and a text below. */
@published
export default class ObjectIdentifier extends declareClass(Control, "qel.m.ObjectIdentifier", {
  library: "qel.m",
  properties: {
    title: { type: "string", group: "Misc", defaultValue: null },
    text: { type: "string", group: "Misc", defaultValue: null },
    badgeNotes: { type: "boolean", group: "Misc", defaultValue: null },
    badgePeople: { type: "boolean", group: "Misc", defaultValue: null },
    badgeAttachments: { type: "boolean", group: "Misc", defaultValue: null },
    /** An invisible identifier leaves nothing in the page, not even a placeholder. */
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
    /** Whether the title is a link that fires `titlePress`. */
    titleActive: { type: "boolean", group: "Misc", defaultValue: false },
    /** The direction of the text; the title follows the page. */
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  aggregations: {
    _titleControl: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _textControl: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
  events: {
    /** The active title was pressed. `domRef` is the link's element, at which a popover may open. */
    titlePress: { parameters: { domRef: { type: typed<HTMLElement>("object") } } },
  },
}) {
  /** A subclass may set a control here, for `_getIcon` to use instead of a new one. */
  protected _icon?: ImageControl;
  declare private _mBadges: Partial<Record<Badge, ImageControl>>;

  override init(): void {
    this._mBadges = {};
  }

  override exit(): void {
    for (const badge of Object.values(this._mBadges)) badge.destroy();
    this._mBadges = {};
  }

  // Title and text, whose changes leave the rest of the identifier as it is

  override setTitle(title: Optional<string>): this {
    this._getTitleControl().setText(title);
    this.setProperty("title", title, true);
    return this._updateGap();
  }

  override setText(text: Optional<string>): this {
    this.setProperty("text", text, true);
    this._getTextControl().setText(text);
    return this._updateGap();
  }

  /** @internal */
  _hasBothLines(): boolean {
    return this.getTitle() !== "" && this.getText() !== "";
  }

  private _updateGap(): this {
    this.$("text").toggleClass("qelMObjectIdentifierTextBellow", this._hasBothLines());
    return this;
  }

  override setTitleActive(active: Optional<boolean>): this {
    const wasActive = this.getTitleActive();
    this.setProperty("titleActive", active, true);
    if (this.getTitleActive() !== wasActive && this.getDomRef("title")?.firstElementChild) this._rerenderTitle();
    return this;
  }

  /** Returns the title's control: a link if `titleActive` is set, else a text. One of the other kind is replaced. */
  _getTitleControl(): Link | Text {
    const current = this.getAggregation<Link | Text>("_titleControl");
    if (current && current instanceof Link === this.getTitleActive()) return current;

    current?.destroy(true);
    const control = (this.getTitleActive() ? new Link() : new Text()).setText(this.getTitle());
    this.setAggregation("_titleControl", control, !this.bOutput);
    return control;
  }

  _getTextControl(): Text {
    const control = this.getAggregation<Text>("_textControl") ?? new Text().setText(this.getText());
    control.setProperty("textDirection", this.getTextDirection(), true).setVisible(this.getText() !== "");
    this.setAggregation("_textControl", control, true);
    return control;
  }

  _rerenderTitle(): void {
    const container = this.getDomRef("title");
    if (container) renderControlsInto(container, [this._getTitleControl().setProperty("text", this.getTitle(), true)]);
  }

  // Badges

  _getAttachmentsIcon(): ImageControl | undefined {
    return this._getBadge("attachments");
  }

  _getNotesIcon(): ImageControl | undefined {
    return this._getBadge("notes");
  }

  _getPeopleIcon(): ImageControl | undefined {
    return this._getBadge("people");
  }

  private _getBadge(badge: Badge): ImageControl | undefined {
    this._mBadges[badge] ??= this._getIcon(IconPool.getIconURI(BADGE_ICONS[badge]), `${this.getId()}-${badge}`);
    return this._mBadges[badge];
  }

  _getIcon(uri: string | undefined, id: string): ImageControl | undefined {
    return this._icon?.setSrc(uri) ?? ImageHelper.getImageControl(`${id}-icon`, null, this, { src: uri, size: "1em" });
  }

  // Pressing the title

  ontap(event: ControlEvent): void {
    this._handlePress(event);
  }

  onqelenter(event: ControlEvent): void {
    this._handlePress(event);
  }

  onqelspace(event: ControlEvent): void {
    this._handlePress(event);
  }

  _handlePress({ target }: ControlEvent): void {
    const hitsTitle = target === this.getDomRef("title")?.firstChild;
    if (hitsTitle && this.getTitleActive()) this.fireTitlePress({ domRef: target });
  }
}
