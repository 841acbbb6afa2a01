import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import Control from "../../core/Control";
import { TextAlign, type TextDirection, type ValueState } from "../../core/enums";
import Icon from "../../core/icon/Icon";
import { withRenderManager } from "../../core/rendering/inPlace";
import { expectScrollLoss } from "../../core/rendering/keptScroll";
import { whenShown } from "../../core/rendering/whenShown";
import { isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import { domById } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { isSafeUrl } from "../../kit/urlSafety";
import Link from "../link/Link";
import ObjectNumber from "../object/ObjectNumber";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { libraryText } from "../shared/texts";
import Text from "../text/Text";
import { hasRoomForIcon, isPhoneLayout, statesStandBesideTitle, TITLE_LIMITS, titleLimit } from "./layout";
import ObjectHeaderRenderer from "./ObjectHeaderRenderer";
import { isStatusToShow } from "./states";

const STANDARD_RANGES = Device.media.RANGESETS.QEL_STANDARD;
/** On phones, a number that takes more than this share of the row goes below the title. */
const NUMBER_SHARE = 0.4;

const isTurnable = () => Device.system.tablet || Device.system.phone;

/** Heads a screen about one object with its title and number, its attributes and statuses, and perhaps a tab bar. */
@published
export default class ObjectHeader extends declareClass(Control, "qel.m.ObjectHeader", {
  library: "qel.m",
  properties: {
    title: { type: "string", group: "Misc", defaultValue: null },
    number: { type: "string", group: "Misc", defaultValue: null },
    /** The number's unit. Shown only with a number. */
    numberUnit: { type: "string", group: "Misc", defaultValue: null },
    /** One line that goes with the title. */
    intro: { type: "string", group: "Misc", defaultValue: null },
    /** Makes the intro a link. */
    introActive: { type: "boolean", group: "Misc", defaultValue: null },
    /** Makes the title a link. */
    titleActive: { type: "boolean", group: "Misc", defaultValue: null },
    /** An icon URI or the address of an image. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: null },
    /** Whether the icon can be pressed. */
    iconActive: { type: "boolean", group: "Misc", defaultValue: null },
    /** Whether an image is asked for in the screen's density. */
    iconDensityAware: { type: "boolean", group: "Misc", defaultValue: true },
    markFavorite: { type: "boolean", group: "Misc", defaultValue: false },
    markFlagged: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether `markFavorite` and `markFlagged` are shown. */
    showMarkers: { type: "boolean", group: "Misc", defaultValue: false },
    /** Shows an arrow after the title, which fires `titleSelectorPress`. */
    showTitleSelector: { type: "boolean", group: "Misc", defaultValue: false },
    numberState: { type: "qel.ui.core.ValueState", group: "Misc", defaultValue: "None" },
    /** The compact form of the classic layout. */
    condensed: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Sets the background of a condensed or responsive header. */
    backgroundDesign: { type: "qel.m.BackgroundDesign", group: "Appearance", defaultValue: "Transparent" },
    /** Chooses the layout that adapts to the device, in place of the classic one. */
    responsive: { type: "boolean", group: "Behavior", defaultValue: false },
    /** Tunes the responsive layout for a header that is as wide as the screen. */
    fullScreenOptimized: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Where an active title leads. A URI that could run script counts as none. */
    titleHref: { type: "qel.ui.core.URI", group: "Data", defaultValue: null },
    titleTarget: { type: "string", group: "Behavior", defaultValue: null },
    /** Where an active intro leads. A URI that could run script counts as none. */
    introHref: { type: "qel.ui.core.URI", group: "Data", defaultValue: null },
    introTarget: { type: "string", group: "Behavior", defaultValue: null },
    titleTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    introTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    numberTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  defaultAggregation: "attributes",
  aggregations: {
    attributes: { type: "qel.m.ObjectAttribute", multiple: true, singularName: "attribute" },
    firstStatus: { type: "qel.m.ObjectStatus", multiple: false },
    secondStatus: { type: "qel.m.ObjectStatus", multiple: false },
    /** More statuses, after the first and the second. Only object statuses and progress indicators are shown. */
    statuses: { type: "qel.ui.core.Control", multiple: true, singularName: "status" },
    /** Stands below everything else; usually an icon tab bar. */
    headerContainer: { type: "qel.m.ObjectHeaderContainer", multiple: false },
    _objectNumber: { type: "qel.m.ObjectNumber", multiple: false, visibility: "hidden" },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** An active title without an address was pressed. As in the other events, a popover may open at `domRef`. */
    titlePress: { parameters: { domRef: { type: typed<HTMLElement | null>("object") } } },
    /** An active intro without an address was pressed. */
    introPress: { parameters: { domRef: { type: typed<HTMLElement | null>("object") } } },
    iconPress: { parameters: { domRef: { type: typed<HTMLElement | null>("object") } } },
    titleSelectorPress: { parameters: { domRef: { type: typed<HTMLElement | null>("object") } } },
  },
}) {
  /** Returns the selector of the element with that id. */
  static _escapeId(id: Optional<string>): string {
    return id ? `#${id.replace(/[:.]/g, "\\$&")}` : "";
  }

  /** How many attributes and statuses the responsive layout shows; set by the renderer. */
  _iCountVisAttrStat?: number;
  _titleText?: Text;
  _oTitleArrowIcon?: Icon;
  /** Gives the markers their height even while none of them is set. */
  _oPlaceholderIcon?: Icon;
  _oFavIcon?: Icon;
  _oFlagIcon?: Icon;
  private _oImageControl?: ImageControl;
  /** The intro's control, which each rendering makes anew. */
  private _introText?: Text | Link;

  override init(): void {
    this._titleText = new Text(`${this.getId()}-titleText`, { maxLines: 3 }).setParent(this, null, true);
    this._oPlaceholderIcon = this._createIcon("placeholder", "flag").addStyleClass("qelMObjStatusMarkerInvisible");
    this._oFavIcon = this._createIcon("favorite", "favorite").addStyleClass("qelMOHFavorite");
    this._oFlagIcon = this._createIcon("flag", "flag");
    this._oTitleArrowIcon = this._createIcon("titleArrowIcon", "slim-arrow-down")
      .setProperty("decorative", false, true)
      .attachPress(() => this.fireTitleSelectorPress({ domRef: this._oTitleArrowIcon?.getDomRef() }));
  }

  override exit(): void {
    this._detachDeviceHandlers();
    const icons = [this._oImageControl, this._oPlaceholderIcon, this._oFavIcon, this._oFlagIcon, this._oTitleArrowIcon];
    for (const control of [...icons, this._titleText, this._introText]) control?.destroy();
    this._oImageControl = this._oPlaceholderIcon = this._oFavIcon = this._oFlagIcon = undefined;
    this._oTitleArrowIcon = this._titleText = this._introText = undefined;
  }

  // Inner controls

  private _createIcon(suffix: string, name: string): Icon {
    return new Icon(`${this.getId()}-${suffix}`, { src: `qel-icon://${name}` }).setParent(this, null, true);
  }

  /**
   * Hands title and tooltips to the inner controls. Runs before each rendering, so that they follow a change of
   * language.
   */
  private _updateTexts(): void {
    this._titleText?.setProperty("text", this.getTitle(), true);
    this._titleText?.setProperty("textDirection", this.getTitleTextDirection(), true);
    this._oFavIcon?.setAggregation("tooltip", libraryText("ARIA_FAVORITE_MARK_VALUE"), true);
    this._oFlagIcon?.setAggregation("tooltip", libraryText("ARIA_FLAG_MARK_VALUE"), true);
    this._oTitleArrowIcon?.setAggregation("tooltip", libraryText("OH_ARIA_SELECT_ARROW_VALUE"), true);
  }

  /** @internal */
  _createIntro(): Text | Link {
    const id = `${this.getId()}-intro`;
    const intro = this.getIntroActive()
      ? new Link(id).setHref(this.getIntroHref()).setTarget(this.getIntroTarget())
      : new Text(id, { wrapping: false });
    intro.setText(this.getIntro());
    intro.setTextDirection(this.getIntroTextDirection());
    intro.setParent(this, null, true);
    return (this._introText = intro);
  }

  _getImageControl(): ImageControl | undefined {
    this._oImageControl = ImageHelper.getImageControl(`${this.getId()}-img`, this._oImageControl, this, {
      src: this.getIcon(),
      height: "3rem",
      width: "3rem",
      size: "2.5rem",
      densityAware: this.getIconDensityAware(),
    });
    return this._oImageControl;
  }

  _getObjectNumber(): ObjectNumber {
    let number = this.getAggregation<ObjectNumber>("_objectNumber");
    if (!number) {
      number = new ObjectNumber(`${this.getId()}-number`, { emphasized: false });
      number.addDelegate({ onAfterRendering: () => this._placeNumberAgain() });
      this.setAggregation("_objectNumber", number, true);
    }
    return number;
  }

  override setNumber(number: Optional<string>): this {
    this._getObjectNumber().setNumber(number);
    return super.setNumber(number);
  }

  override setNumberUnit(unit: Optional<string>): this {
    this._getObjectNumber().setUnit(unit);
    return super.setNumberUnit(unit);
  }

  override setNumberState(state: Optional<ValueState>): this {
    super.setNumberState(state);
    this._getObjectNumber().setState(this.getNumberState());
    return this;
  }

  override setNumberTextDirection(direction: Optional<TextDirection>): this {
    super.setNumberTextDirection(direction);
    this._getObjectNumber().setTextDirection(this.getNumberTextDirection());
    return this;
  }

  /** Sets the control below the header. A tab bar that is replaced goes back to rendering its own tabs. */
  override setHeaderContainer(container: Optional<Control>): this {
    const former = this.getHeaderContainer();
    super.setHeaderContainer(container);
    if (former !== container && isA(former, "qel.m.IconTabBar")) former._bHideHeader = false;
    return this;
  }

  // What there is to show

  _hasIcon(): boolean {
    return this.getIcon().trim() !== "";
  }

  _hasAttributes(): boolean {
    return this.getAttributes().some((attribute) => !attribute._isEmpty());
  }

  _hasStatus(): boolean {
    return this._getAllStatuses().some(isStatusToShow);
  }

  _hasBottomContent(): boolean {
    return this._hasAttributes() || this._hasStatus() || this.getShowMarkers();
  }

  /** @internal */
  _getAllStatuses(): Control[] {
    return [this.getFirstStatus() ?? [], this.getSecondStatus() ?? [], this.getStatuses()].flat();
  }

  /** @internal */
  _hasDestination(part: "title" | "intro"): boolean {
    const href = part === "title" ? this.getTitleHref() : this.getIntroHref();
    return href !== "" && isSafeUrl(href);
  }

  // Presses

  private _isPart(node: HTMLElement | null, suffix: string): boolean {
    return node?.id === `${this.getId()}-${suffix}`;
  }

  private _getTitleSuffix(): string {
    return this.getResponsive() ? "txt" : "title";
  }

  private _hitsActiveTitle({ target }: ControlEvent): boolean {
    const suffix = this._getTitleSuffix();
    const hitsText = !this.getResponsive() && this._isPart(target, "titleText-inner");
    const hitsTitle = hitsText || this._isPart(target, suffix) || this._isPart(target.parentElement, suffix);
    return hitsTitle && this.getTitleActive();
  }

  private _hitsActiveIntro({ target }: ControlEvent): boolean {
    return this.getIntroActive() && this._isPart(target, "intro");
  }

  /** Fires `titlePress`, unless the title has an address, which the browser then follows. */
  private _pressTitle(event: ControlEvent): void {
    if (this._hasDestination("title")) return;
    event.preventDefault();
    this.fireTitlePress({ domRef: this.getDomRef(this._getTitleSuffix()) });
  }

  private _pressIntro(): void {
    if (!this._hasDestination("intro")) this.fireIntroPress({ domRef: this.getDomRef("intro") });
  }

  ontap(event: ControlEvent): void {
    const { target } = event;
    if (this._hitsActiveIntro(event)) {
      this._pressIntro();
    } else if (this._hitsActiveTitle(event)) {
      this._pressTitle(event);
    } else if (this.getIconActive() && (this._isPart(target, "img") || this._isPart(target, "icon"))) {
      this.fireIconPress({ domRef: target });
    }
  }

  _handleSpaceOrEnter(event: ControlEvent): void {
    const isSpace = event.type === "qelspace";
    if (this._hitsActiveTitle(event)) {
      if (!isSpace || !this._hasDestination("title")) return this._pressTitle(event);
      event.preventDefault();
      this._linkClick(event, `${this.getId()}-${this._getTitleSuffix()}`);
    } else if (this._hitsActiveIntro(event)) {
      if (isSpace) event.preventDefault();
      this._pressIntro();
    } else if (this.getIconActive() && event.target.classList.contains("qelMOHIcon")) {
      if (isSpace) event.preventDefault();
      this.fireIconPress({ domRef: this.getDomRef("icon") ?? this.getDomRef("img") });
    }
  }

  /** Clicks a link for the Space key, on which browsers do not follow it. */
  private _linkClick(event: ControlEvent, id: string): void {
    event.setMarked();
    domById(id)?.dispatchEvent(new MouseEvent("click", { bubbles: false, cancelable: true }));
  }

  // Rendering

  override onBeforeRendering(): void {
    this._detachDeviceHandlers();
    this._introText?.destroy();
    this._introText = undefined;
    this._updateTexts();
  }

  override onAfterRendering(): void {
    this.$("titleArrow").attr({
      "aria-haspopup": "true",
      role: "link",
      "aria-label": libraryText("OH_ARIA_SELECT_ARROW_VALUE"),
    });
    if (!this.getResponsive()) return this._alignNumber("end");

    const besideStates = statesStandBesideTitle(this.getFullScreenOptimized(), this._iCountVisAttrStat ?? 0);
    this._alignNumber(besideStates ? "start" : "end");
    this._adjustToSizes();
    if (isTurnable()) Device.orientation.attachHandler(this._onOrientationChange, this);
    if (Device.system.desktop) Device.media.attachHandler(this._rerenderOHR, this, STANDARD_RANGES);
  }

  private _detachDeviceHandlers(): void {
    if (isTurnable()) Device.orientation.detachHandler(this._onOrientationChange, this);
    if (Device.system.desktop) Device.media.detachHandler(this._rerenderOHR, this, STANDARD_RANGES);
  }

  private _rerenderOHR(): void {
    this.invalidate();
  }

  // Adjustments in place

  /** Measures again, since the rendering may have done so before the style sheet arrived. */
  onThemeChanged(): void {
    if (this.getResponsive()) this._adjustToSizes();
  }

  /** Puts the number back below the title, if need be, after it was rendered on its own. */
  private _placeNumberAgain(): void {
    if (this.getResponsive() && !this._qelui_bInAfterRenderingPhase) this._adjustToSizes();
  }

  private _adjustToSizes(): void {
    // The header is measured before it has its final height.
    expectScrollLoss();
    whenShown(this.getDomRef(), () => {
      this._adjustNumberDiv();
      this._adjustIntroDiv();
    });
  }

  private _onOrientationChange(): void {
    const hasStates = this._hasAttributes() || this._hasStatus();
    if (Device.system.tablet && this.getFullScreenOptimized() && hasStates) this._rerenderStates();

    if (Device.system.phone) {
      if (this.getTitle().length > TITLE_LIMITS.portrait) this._rerenderTitle(titleLimit());
      if (this.getIcon()) {
        this.$("titlediv").toggleClass("qelMOHRTitleIcon", hasRoomForIcon());
        this.$("titleIcon").toggleClass("qelMOHRHideIcon", !hasRoomForIcon());
      }
    }
    this._adjustToSizes();
  }

  private _rerenderTitle(limit: number): void {
    withRenderManager((rm) => ObjectHeaderRenderer._rerenderTitle(rm, this, limit));
  }

  private _rerenderStates(): void {
    withRenderManager((rm) => ObjectHeaderRenderer._rerenderResponsiveStates(rm, this));
  }

  private _getShownNumber(): ObjectNumber | undefined {
    const number = this.getAggregation<ObjectNumber>("_objectNumber");
    return number?.getNumber() ? number : undefined;
  }

  private _alignNumber(side: "start" | "end"): void {
    const isLeft = (side === "start") !== isPageRTL();
    this._getShownNumber()?.setTextAlign(isLeft ? TextAlign.Left : TextAlign.Right);
  }

  /** On phone layouts, measures the number beside the title and moves it below if it is too wide. */
  private _adjustNumberDiv(): void {
    const number = this.$("number");
    if (!this._getShownNumber() || number.length === 0 || !isPhoneLayout()) return;
    if (number.hasClass("qelMObjectNumberBelowTitle")) this._placeNumber({ below: false });
    if (number.outerWidth()! > NUMBER_SHARE * number.parent().width()!) this._placeNumber({ below: true });
  }

  private _placeNumber({ below }: { below: boolean }): void {
    this._alignNumber(below ? "start" : "end");
    this.$("number").toggleClass("qelMObjectNumberBelowTitle", below);
    this.$("titlediv").toggleClass("qelMOHRTitleDivFull", below);
  }

  /** Pulls the intro up under a title that is lower than its arrow. */
  private _adjustIntroDiv(): void {
    const container = this.$("intro").parent().removeClass("qelMOHRIntroMargin");
    const arrowHeight = this.$("titleArrow").height();
    if (arrowHeight && (this.$("txt").height() ?? 0) < arrowHeight) container.addClass("qelMOHRIntroMargin");
  }
}

Object.assign(ObjectHeader.prototype, {
  onqelspace: ObjectHeader.prototype._handleSpaceOrEnter,
  onqelenter: ObjectHeader.prototype._handleSpaceOrEnter,
});
