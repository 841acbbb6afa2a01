import { declareClass, type EventOf, isA, type Optional, published } from "../../base/classes";
import type Event from "../../base/Event";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import type Control from "../../core/Control";
import { whenShown } from "../../core/rendering/whenShown";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals, focus, lastFocusable, pixelsPerRem } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import type { ResourceBundle } from "../../kit/resources";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { followWheel } from "../bar/sidewaysWheel";
import Button from "../button/Button";
import type { PlacementType } from "../enums";
import Label from "../text/Label";
import { getOrigWidth, isField, isRelativeWidth } from "../toolbar/shrinking";
import Toolbar from "../toolbar/Toolbar";
import { affectsWidth, optimalWidth } from "./itemWidths";
import OverflowSheet from "./OverflowToolbarAssociativeActionSheet";

export type ToolbarMethod =
  | "init"
  | "addContent"
  | "insertContent"
  | "removeContent"
  | "removeAllContent"
  | "destroyContent";

/** Tells whether a field or label may follow the buttons into the sheet. Nobody loses the field they are typing into. */
function mayLeave(control: Control): boolean {
  const hints = control.getLayoutData();
  const isPinned = isA(hints, "qel.m.OverflowToolbarLayoutData") && !hints.getMoveToOverflow();
  return control.getVisible() && !isPinned && !control.getDomRef()?.matches(":focus-within");
}

/** What may change an item's width without a change of its properties, as when a select's entries arrive late. */
const MARKUP_CHANGES = { subtree: true, childList: true, characterData: true, attributeFilter: ["class"] };

/**
 * A toolbar that moves the buttons it has no room for into a sheet, the last ones first, and after them the fields. The content
 * is measured once, while all of it is shown; a new width of the toolbar only divides it anew.
 */
@published
export default class OverflowToolbar extends declareClass(Toolbar, "qel.m.OverflowToolbar", {
  library: "qel.m",
  aggregations: {
    _overflowButton: { type: "qel.m.Button", multiple: false, visibility: "hidden" },
    _overflowButtonLabel: { type: "qel.m.Label", multiple: false, visibility: "hidden" },
    _actionSheet: { type: "qel.m.ActionSheet", multiple: false, visibility: "hidden" },
  },
}) {
  static _getOptimalControlWidth = optimalWidth;

  /** The width for which the content was last divided. */
  declare private _iPreviousToolbarWidth: number | null;
  declare private _bOverflowButtonNeeded: boolean;
  /**
   * Whether a content control's property change resets the toolbar. False during a layout, which changes the types of
   * buttons.
   */
  declare private _bListenForControlPropertyChanges: boolean;
  /** Whether the next layout renders the toolbar even if the sheet gets the same buttons. */
  declare private _bSkipOptimization: boolean;
  /** Whether a reset still waits for the rendering that shows all content, which measuring needs. */
  declare private _bAwaitsRendering?: boolean;
  declare private _bControlWasFocused: boolean;
  declare private _bOverflowButtonWasFocused: boolean;
  declare private _oResourceBundle: ResourceBundle;
  declare private _iResetTimer?: TimerId;
  /** What is being pressed. It does not leave the toolbar before it is released, or the press would be lost. */
  declare private _oPressed?: Control;
  /** Lays the toolbar out when the markup inside it changes. It rests during a layout, which changes the items too. */
  declare private _oMarkupWatch: MutationObserver;

  /** Whether the measurements below are valid. */
  declare private _bControlsInfoCached: boolean;
  declare private _aMovableControls: Button[];
  declare private _aToolbarOnlyControls: Control[];
  declare private _aActionSheetOnlyControls: Button[];
  declare private _aControlSizes: Record<string, number>;
  /** The width of all content that may stand in the toolbar. */
  declare private _iContentSize: number;
  /** The fields, and all that stays in the toolbar, each with its width when it has shrunk as far as it can. */
  declare private _mLeastSizes: Map<Control, number>;

  override init(): void {
    this._callToolbarMethod("init", []);
    this._iPreviousToolbarWidth = null;
    this._bOverflowButtonNeeded = false;
    this._bListenForControlPropertyChanges = false;
    this._bControlsInfoCached = false;
    this._bSkipOptimization = false;
    this._bControlWasFocused = false;
    this._bOverflowButtonWasFocused = false;
    this._oResourceBundle = getCore().getLibraryResourceBundle("qel.m");
    this._oMarkupWatch = new MutationObserver(() => this._doLayout());
  }

  /** Notes whether the overflow button has the focus, since a reset removes that button for one rendering. */
  override onBeforeRendering(): void {
    super.onBeforeRendering();
    this._oMarkupWatch.disconnect();
    if (this.getAggregation<Button>("_overflowButton")?.$().is(":focus")) this._bOverflowButtonWasFocused = true;
  }

  override onAfterRendering(): void {
    followWheel(this.getDomRef());
    this._bAwaitsRendering = false;
    this._restoreFocus();
    this.getAggregation<Button>("_overflowButton")?.$().attr("aria-haspopup", "true");
    this.getAggregation<Label>("_overflowButtonLabel")?.$().attr("aria-hidden", "true");
    this._doLayout();
  }

  override onLayoutDataChange(): void {
    this._resetAndInvalidateToolbar(true);
  }

  /** Measures the content again, since it may have been measured before its style sheet arrived. */
  onThemeChanged(): void {
    if (this._bControlsInfoCached) this._resetAndInvalidateToolbar(true);
  }

  ontouchstart({ target }: ControlEvent): void {
    this._oPressed = this.getContent().find((control) => containsOrEquals(control.getDomRef(), target));
  }

  /** Divides the content anew if the press has kept a button in its place. */
  ontouchend(): void {
    this._oPressed = undefined;
    if (this._iPreviousToolbarWidth === null) this._resetAndInvalidateToolbar(false);
  }

  ontouchcancel(): void {
    this.ontouchend();
  }

  override exit(): void {
    clearDelayedCall(this._iResetTimer);
    this._oMarkupWatch.disconnect();
    super.exit();
  }

  /** Clones the content as the application gave it: without the sheet's look or this toolbar's listeners. */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    if (this._getOverflowButtonNeeded()) this._resetAndInvalidateToolbar(false);
    for (const control of this.getContent()) this._deregisterControlListener(control);
    const clone = super.clone(idSuffix, localIds, options);
    for (const control of this.getContent()) this._registerControlListener(control);
    return clone;
  }

  _callToolbarMethod<Name extends ToolbarMethod>(
    name: Name,
    args: Parameters<Toolbar[Name]>,
  ): ReturnType<Toolbar[Name]> {
    return Reflect.apply(Toolbar.prototype[name], this, args);
  }

  // Layout

  /** Lays the toolbar out as soon as it is displayed. After a reset, that is left to the coming rendering. */
  override _doLayout(): void {
    whenShown(this.getDomRef(), () => {
      if (!this._bAwaitsRendering) this._layOut();
    });
  }

  private _layOut(): void {
    this._oMarkupWatch.disconnect();
    this._bListenForControlPropertyChanges = false;
    this._deregisterToolbarResize();
    this._polyfillFlexboxSupport();
    this._takeInGrowth();
    this._divideIfResized();
    const root = this.getDomRef();
    if (root) this._oMarkupWatch.observe(root, MARKUP_CHANGES);
    this._registerToolbarResize();
    this._bListenForControlPropertyChanges = true;
  }

  /**
   * Notes the widths of items that have grown since they were measured, and has the content divided anew. They are
   * compared as they were measured, without the shrink marks, and a noted width never falls. So this comes to an end,
   * even with an item that is small at each rendering and grows a little later.
   */
  private _takeInGrowth(): void {
    const root = this.getDomRef();
    if (!this._bControlsInfoCached || !root || root.scrollWidth <= root.clientWidth) return;

    const shrunk = this.getContent().filter((control) => control.hasStyleClass(Toolbar.shrinkClass));
    this._unmarkContent();
    for (const control of this._getVisibleContent()) {
      const growth = OverflowToolbar._getOptimalControlWidth(control) - this._aControlSizes[control.getId()];
      if (!(growth > 1)) continue;
      this._aControlSizes[control.getId()] += growth;
      this._iContentSize += growth;
      this._iPreviousToolbarWidth = null;
    }
    for (const control of shrunk) control.addStyleClass(Toolbar.shrinkClass);
  }

  private _divideIfResized(): void {
    const width = this.$().width() ?? 0;
    // In a dialog that has yet to get its size, every control would be measured as nothing.
    if (width <= 0) return;
    if (!this._bControlsInfoCached) this._cacheControlsInfo();
    if (width === this._iPreviousToolbarWidth) return;
    this._iPreviousToolbarWidth = width;
    this._setControlsOverflowAndShrinking();
  }

  _cacheControlsInfo(): void {
    this._aMovableControls = [];
    this._aToolbarOnlyControls = [];
    this._aActionSheetOnlyControls = [];
    this._aControlSizes = {};
    this._iContentSize = 0;
    // A control may have brought its mark from another toolbar, and would be measured shrunk.
    this._unmarkContent();

    for (const control of this.getContent()) {
      const data = control.getLayoutData();
      const hints = isA(data, "qel.m.OverflowToolbarLayoutData") ? data : undefined;
      const width = OverflowToolbar._getOptimalControlWidth(control);
      this._aControlSizes[control.getId()] = width;

      // An invisible button would bring up the overflow button for an empty sheet.
      const suitsSheet = control.getVisible() && OverflowSheet._acceptsControl(control);
      if (hints?.getStayInOverflow() && suitsSheet) {
        this._aActionSheetOnlyControls.push(control);
        continue;
      }
      this._iContentSize += width;
      const mayMove = hints?.getMoveToOverflow() ?? true;
      if (mayMove && suitsSheet) this._aMovableControls.push(control);
      else this._aToolbarOnlyControls.push(control);
    }
    this._checkContents();
    this._mLeastSizes = new Map(this._aToolbarOnlyControls.map((control) => [control, optimalWidth(control)]));
    this._unmarkContent();
    this._bControlsInfoCached = true;
  }

  /** Divides the content between toolbar and sheet. Only what then still does not fit is shrunk. */
  _setControlsOverflowAndShrinking(): void {
    const room = this.$().width() ?? 0;
    const signature = this._bSkipOptimization ? undefined : this._getActionSheet()._getButtonsIdsHash();
    this._bSkipOptimization = false;
    this._resetToolbar();

    const { leaving, fits } = this._chooseOverflow(room);
    const pressed = leaving.findIndex((button) => button === this._oPressed);
    if (pressed >= 0) {
      leaving.splice(pressed, 1);
      this._iPreviousToolbarWidth = null;
    }
    this._setOverflowButtonNeeded(leaving.length > 0);
    for (const control of leaving) this._moveButtonToActionSheet(control);
    if (!fits) this._checkContents();

    if (signature === this._getActionSheet()._getButtonsIdsHash()) return;
    this.invalidate();
    this._noteFocus();
  }

  /** Chooses what goes into the sheet, and tells whether the rest fits beside the overflow button without shrinking. */
  private _chooseOverflow(room: number): { leaving: Control[]; fits: boolean } {
    const leaving: Control[] = [...this._aActionSheetOnlyControls];
    if (leaving.length === 0 && this._iContentSize <= room) return { leaving, fits: true };

    let needed = this._iContentSize + this._getOverflowButtonSize();
    for (const button of this._aMovableControls.toReversed()) {
      if (needed <= room) break;
      leaving.unshift(button);
      needed -= this._aControlSizes[button.getId()];
    }
    if (needed > room) leaving.unshift(...this._chooseFields(room, leaving.length > 0));
    return { leaving, fits: needed <= room };
  }

  /** Chooses the fields that have no room even if all that is left shrinks. The first ones stay. A label goes with its field. */
  private _chooseFields(room: number, hasOverflowButton: boolean): Control[] {
    const staying = [...this._mLeastSizes.keys()];
    const content = this.getContent();
    const fields = staying
      .filter((control) => isField(control) && mayLeave(control))
      .map((field) => {
        const before = content[content.indexOf(field) - 1];
        return isA(before, "qel.m.Label") && mayLeave(before) ? [before, field] : [field];
      });
    const widthOf = (controls: Control[]) =>
      controls.reduce((sum, control) => sum + (this._mLeastSizes.get(control) ?? 0), 0);
    const all = widthOf(staying);
    if (!hasOverflowButton && all <= room) return [];

    let taken = all - widthOf(fields.flat()) + this._getOverflowButtonSize();
    const leaving = fields.filter((field) => {
      const fits = taken + widthOf(field) <= room;
      if (fits) taken += widthOf(field);
      return !fits;
    });
    return leaving.flat();
  }

  /** Closes the sheet, takes all buttons back from it and removes the items' shrink marks. */
  _resetToolbar(): void {
    const sheet = this._getActionSheet();
    sheet._closeWithoutAnimation();
    for (const id of sheet.getAssociatedButtons()) this._restoreButtonInToolbar(id);
    this._setOverflowButtonNeeded(false);

    // The toolbar marks only measured content, so filling it does not walk through the content for every control.
    if (this._bControlsInfoCached) this._unmarkContent();
  }

  /** Lets only the fields shrink, since they do so before a button leaves. One with a fixed width keeps that until then. */
  private _unmarkContent(): void {
    for (const control of this.getContent()) {
      if (isField(control) && isRelativeWidth(getOrigWidth(control.getId()))) Toolbar.checkShrinkable(control);
      else control.removeStyleClass(Toolbar.shrinkClass);
    }
  }

  /**
   * Schedules a rendering with all content shown, to measure it again. After a hard reset the resulting layout is
   * always rendered.
   */
  _resetAndInvalidateToolbar(hardReset?: boolean): void {
    this._resetToolbar();
    this._bControlsInfoCached = false;
    this._iPreviousToolbarWidth = null;
    this._bAwaitsRendering = true;
    if (hardReset) this._bSkipOptimization = true;
    this.invalidate();
  }

  _moveButtonToActionSheet(control: Control): void {
    if (isA(control, "qel.m.Button")) control._oStandIn = this._getOverflowButton();
    this._getActionSheet().addAssociatedButton(control.getId());
  }

  _restoreButtonInToolbar(button: Button | string): void {
    this._getActionSheet().removeAssociatedButton(typeof button === "string" ? button : button.getId());
  }

  /** Returns the content that is not in the sheet. */
  _getVisibleContent(): Control[] {
    const inSheet = new Set(this._getActionSheet().getAssociatedButtons());
    return this.getContent().filter((control) => !inSheet.has(control.getId()));
  }

  _getControlsIds(): string[] {
    return this.getContent().map((control) => control.getId());
  }

  // Focus

  private _noteFocus(): void {
    const focused = getCore().getCurrentFocusedControlId();
    if (!focused) return;
    if (this._getControlsIds().includes(focused)) this._bControlWasFocused = true;
    if (focused === this._getOverflowButton().getId()) this._bOverflowButtonWasFocused = true;
  }

  /**
   * Moves the focus to the overflow button, or away from it, if the focused control may have left with this rendering.
   */
  private _restoreFocus(): void {
    if (this._bControlWasFocused) this._getOverflowButton().focus();
    if (this._bOverflowButtonWasFocused && !this._getOverflowButtonNeeded()) focus(lastFocusable(this.getDomRef()));
    this._bControlWasFocused = this._bOverflowButtonWasFocused = false;
  }

  // Content

  /** Adds a control. Its listener is attached last, since moving a control within the toolbar first removes it. */
  override addContent(control: Optional<Control>): this {
    this._resetAndInvalidateToolbar(false);
    this._callToolbarMethod("addContent", [control]);
    this._registerControlListener(control);
    return this;
  }

  override insertContent(control: Optional<Control>, index: number): this {
    this._resetAndInvalidateToolbar(false);
    this._callToolbarMethod("insertContent", [control, index]);
    this._registerControlListener(control);
    return this;
  }

  override removeContent(control: Control | string | number): Control | null {
    const removed = this._callToolbarMethod("removeContent", [control]);
    this._resetAndInvalidateToolbar(false);
    this._deregisterControlListener(removed);
    return removed;
  }

  override removeAllContent(): Control[] {
    const removed = this._callToolbarMethod("removeAllContent", []);
    for (const control of removed) this._deregisterControlListener(control);
    this._resetAndInvalidateToolbar(false);
    return removed;
  }

  override destroyContent(): this {
    this._resetAndInvalidateToolbar(false);
    clearDelayedCall(this._iResetTimer);
    this._iResetTimer = delayedCall(0, this, () => this._resetAndInvalidateToolbar(false));
    this._callToolbarMethod("destroyContent", []);
    return this;
  }

  _registerControlListener(control: Optional<Control>): void {
    control?.attachEvent("_change", this._onContentPropertyChangedOverflowToolbar, this);
  }

  _deregisterControlListener(control: Optional<Control>): void {
    control?.detachEvent("_change", this._onContentPropertyChangedOverflowToolbar, this);
  }

  _onContentPropertyChangedOverflowToolbar(event: Event<{ name: string }, Control>): void {
    const [control, name] = [event.getSource(), event.getParameter("name")];
    // A field is used in the sheet, which a reset would close.
    const isUsedInSheet = name !== "visible" && this._getActionSheet()._getFields().includes(control);
    if (this._bListenForControlPropertyChanges && affectsWidth(control, name) && !isUsedInSheet) {
      this._resetAndInvalidateToolbar(true);
    }
  }

  // The overflow button and its sheet

  _getOverflowButtonNeeded(): boolean {
    return this._bOverflowButtonNeeded;
  }

  _setOverflowButtonNeeded(needed: boolean): this {
    this._bOverflowButtonNeeded = needed;
    return this;
  }

  /** Estimates the overflow button's width, since the button is not rendered when its width is needed. */
  _getOverflowButtonSize(): number {
    const isCompact = this.$().parents(".qelUiSizeCompact").length > 0;
    return Math.trunc(pixelsPerRem() * (isCompact ? 2.5 : 3));
  }

  _overflowButtonPressed(event: EventOf<"qel.m.Button", "press">): void {
    this._getActionSheet().setPlacement(this._getBestActionSheetPlacement()).openBy(event.getSource());
  }

  _getBestActionSheetPlacement(): PlacementType {
    const tag = this.getHTMLTag();
    if (tag === "Footer") return "Top";
    return tag === "Header" ? "Bottom" : "Auto";
  }

  _getOverflowButton(): Button {
    return this._getInner("_overflowButton", () =>
      new Button({ icon: "qel-icon://overflow", type: "Transparent" })
        .setTooltip(this._oResourceBundle.getText("LOAD_MORE_DATA"))
        .addAriaLabelledBy(this._getOverflowButtonLabel())
        .addStyleClass("qelMOverflowTBMore")
        .attachPress(this._overflowButtonPressed, this),
    );
  }

  _getOverflowButtonLabel(): Label {
    return this._getInner("_overflowButtonLabel", () =>
      new Label({ width: "0px" }).setText(this._oResourceBundle.getText("LOAD_MORE_DATA")).addStyleClass("qelUiHidden"),
    );
  }

  _getActionSheet(): OverflowSheet {
    const id = `${this.getId()}-associativeactionsheet`;
    return this._getInner(
      "_actionSheet",
      () => new OverflowSheet(id, { showCancelButton: Boolean(Device.browser.mobile) }),
    );
  }

  private _getInner<Inner extends Control>(aggregation: string, create: () => Inner): Inner {
    const existing = this.getAggregation<Inner>(aggregation);
    if (existing) return existing;
    const inner = create();
    this.setAggregation(aggregation, inner, true);
    return inner;
  }
}
