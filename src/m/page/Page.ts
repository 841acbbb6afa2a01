import { declareClass, type Optional, published, typed } from "../../base/classes";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import ScrollEnablement from "../../core/delegate/ScrollEnablement";
import type { TitleLevel } from "../../core/enums";
import type Bar from "../bar/Bar";
import type { IBar } from "../bar/BarInPageEnabler";
import type { ButtonType } from "../enums";
import { PageHeader } from "./pageHeader";

/** One screen of an application: a header, an optional sub-header, content that scrolls, and an optional footer. */
@published
export default class Page extends declareClass(Control, "qel.m.Page", {
  library: "qel.m",
  properties: {
    /**
     * The title in the built-in header. Like the icon and the navigation button, it is not shown with a custom header.
     */
    title: { type: "string" },
    /** The title's place in the outline of the document. */
    titleLevel: { type: "qel.ui.core.TitleLevel", group: "Appearance", defaultValue: "Auto" },
    showNavButton: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Whether the header is shown, be it the built-in or a custom one. */
    showHeader: { type: "boolean", group: "Appearance", defaultValue: true },
    showSubHeader: { type: "boolean", group: "Appearance", defaultValue: true },
    navButtonText: { type: "string" },
    /** Whether the content scrolls vertically. Switch it off for content that scrolls by itself. */
    enableScrolling: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The application's icon. */
    icon: { type: "qel.ui.core.URI", group: "Appearance" },
    backgroundDesign: { type: "qel.m.PageBackgroundDesign", group: "Appearance", defaultValue: "Standard" },
    navButtonType: { type: "qel.m.ButtonType", group: "Appearance", defaultValue: "Back" },
    showFooter: { type: "boolean", group: "Appearance", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
    /** A bar that replaces the built-in header. */
    customHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    footer: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    subHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    /** Controls at the end of the built-in header, which becomes their parent. */
    headerContent: { type: "qel.ui.core.Control", multiple: true, singularName: "headerContent" },
    _internalHeader: { type: "qel.m.Bar", multiple: false, visibility: "hidden" },
  },
  events: {
    /** @deprecated Use `navButtonPress`. */
    navButtonTap: { deprecated: true },
    navButtonPress: {},
  },
}) {
  /** Whether the content is wrapped in a further node, as older style sheets expect. */
  declare _bUseScrollDiv: boolean;
  declare private _oHeader?: PageHeader;
  declare private _oScroller: ScrollEnablement;

  override init(): void {
    const id = this.getId();
    this._bUseScrollDiv = false;
    this._oScroller = new ScrollEnablement(this, `${id}-scroll`, { vertical: true, scrollContainerId: `${id}-cont` });
  }

  override onBeforeRendering(): void {
    this._oScroller.setVertical(this.getEnableScrolling());
  }

  override exit(): void {
    this._oScroller.destroy();
    this._oHeader?.destroy();
    this._oHeader = undefined;
  }

  /** Returns the delegate that scrolls the content, or nothing while scrolling is switched off. */
  getScrollDelegate(): ScrollEnablement | undefined {
    return this.getEnableScrolling() ? this._oScroller : undefined;
  }

  /** Returns the custom header, or else the built-in one. */
  _getAnyHeader(): IBar {
    return this.getCustomHeader() ?? this._getInternalHeader();
  }

  _getInternalHeader(): Bar {
    return (this._oHeader ??= new PageHeader(this)).oBar;
  }

  override setTitle(title: Optional<string>): this {
    return this._setHeaderProperty("title", title);
  }

  override setTitleLevel(level: Optional<TitleLevel>): this {
    return this._setHeaderProperty("titleLevel", level);
  }

  override setShowNavButton(show: Optional<boolean>): this {
    return this._setHeaderProperty("showNavButton", show);
  }

  override setNavButtonText(text: Optional<string>): this {
    return this._setHeaderProperty("navButtonText", text);
  }

  override setNavButtonType(type: Optional<ButtonType>): this {
    return this._setHeaderProperty("navButtonType", type);
  }

  override setIcon(icon: Optional<string>): this {
    return this._setHeaderProperty("icon", icon);
  }

  /** Stores a property that the header shows, without rendering the content again. */
  private _setHeaderProperty(name: string, value: unknown): this {
    this.setProperty(name, value, true);
    this._oHeader?.update();
    return this;
  }

  override getHeaderContent(): Control[] {
    return this._oHeader?.oBar.getContentRight() ?? [];
  }

  override indexOfHeaderContent(control: Control): number {
    return this.getHeaderContent().indexOf(control);
  }

  override addHeaderContent(control: Optional<Control>): this {
    this._getInternalHeader().addContentRight(control);
    return this;
  }

  override insertHeaderContent(control: Optional<Control>, index: number): this {
    this._getInternalHeader().insertContentRight(control, index);
    return this;
  }

  override removeHeaderContent(control: Control | string | number): Control | null {
    return this._oHeader?.oBar.removeContentRight(control) ?? null;
  }

  override removeAllHeaderContent(): Control[] {
    return this._oHeader?.oBar.removeAllContentRight() ?? [];
  }

  override destroyHeaderContent(): this {
    this._oHeader?.oBar.destroyContentRight();
    return this;
  }

  /** Clones the header content too, since the object model does not look into the built-in header. */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    const { cloneChildren, cloneBindings } = options ?? { cloneChildren: true, cloneBindings: true };
    if (!cloneChildren || (cloneBindings && this.isBound("headerContent"))) return clone;

    const suffix = clone.getId().slice(`${this.getId()}-`.length);
    for (const control of this.getHeaderContent()) clone.addHeaderContent(control.clone(suffix, localIds));
    return clone;
  }
}
