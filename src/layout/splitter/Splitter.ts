import { declareClass, type Optional, published, typed } from "../../base/classes";
import Control from "../../core/Control";
import { Orientation } from "../../core/enums";
import { isShown } from "../../core/rendering/whenShown";
import ResizeHandler from "../../core/ResizeHandler";
import { getCore, isPageRTL } from "../../kit/core";
import { focus } from "../../kit/dom";
import { claim, type ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $, type DomEvent, type ElementSet } from "../../platform/dom";
import { followPress, type Hold } from "../../platform/gestures/press";
import { libraryText } from "../shared/texts";
import { distributeSpace, haveSameSizes, limitToMinimums, type Sizes } from "./areaSizes";
import { type Axis, axisFor, followsContent, layoutDataOf, offsetFrom } from "./geometry";

/** The bar that is being moved, and how things stood when the move began. All in pixels. */
interface Move {
  /** The bar's index, which is also that of the area before it. */
  barNum: number;
  bar: HTMLElement | null;
  /** The pointer's coordinate in the page. */
  start: number;
  /** The bar's offset from the splitter's edge. */
  relStart: number;
  c1Size: number;
  c2Size: number;
  c1MinSize: number;
  c2MinSize: number;
}

const KEYBOARD_STEPS = new Map([
  ["inc", 20],
  ["incMore", 200],
  ["dec", -20],
  ["decMore", -200],
  ["max", 999999],
  ["min", -999999],
]);

const NO_RESIZE_CLASS = "qelUiLoSplitterNoResize";
/** How long a splitter without any room, such as a hidden one, waits before it measures again. */
const RETRY_MS = 100;

/**
 * Shows areas side by side or stacked, with bars between them that the user moves by pointer or keyboard. The sizes
 * come from each area's `SplitterLayoutData`, and a move stores the new ones there.
 */
@published
export default class Splitter extends declareClass(Control, "qel.ui.layout.Splitter", {
  library: "qel.ui.layout",
  properties: {
    /** Horizontal puts the areas side by side. */
    orientation: { type: "qel.ui.core.Orientation", group: "Behavior", defaultValue: Orientation.Horizontal },
    width: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "100%" },
    height: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "100%" },
  },
  defaultAggregation: "contentAreas",
  aggregations: {
    contentAreas: { type: "qel.ui.core.Control", multiple: true, singularName: "contentArea" },
  },
  events: {
    /** The computed sizes of the areas have changed. */
    resize: { parameters: { oldSizes: { type: typed<Sizes>("int[]") }, newSizes: { type: typed<Sizes>("int[]") } } },
  },
}) {
  declare _move: Move;
  declare private _aSizes: Sizes;
  declare private _oAxis: Axis;
  /** The size of the root that the areas share, in pixels. */
  declare private _iRoom?: number;
  declare private _bLiveResize: boolean;
  declare private _bKeyboardSupport: boolean;
  declare private _$Overlay?: ElementSet;
  declare private _$OverlayBar?: ElementSet;
  /** Present while the pointer is on a bar. */
  declare private _oHold?: Hold;
  declare private _aResizeListenerIds: (string | null)[];
  declare private _iResizeTimer?: TimerId;

  override init(): void {
    this._move = { barNum: 0, bar: null, start: 0, relStart: 0, c1Size: 0, c2Size: 0, c1MinSize: 0, c2MinSize: 0 };
    this._aSizes = [];
    this._aResizeListenerIds = [];
    this._bLiveResize = this._bKeyboardSupport = true;
    this._switchOrientation();
  }

  override onBeforeRendering(): void {
    this._autoResize(false);
    this._switchOrientation();
  }

  override onAfterRendering(): void {
    this._$Overlay = this.$("overlay");
    this._$OverlayBar = this.$("overlayBar");
    this._autoResize(true);
    this._resize();
    if (this._oHold?.isOurs) this._resumeMove();
  }

  override exit(): void {
    this._stopMove();
    this._autoResize(false);
    clearDelayedCall(this._iResizeTimer);
    this._$Overlay = this._$OverlayBar = undefined;
  }

  override setOrientation(orientation: Optional<Orientation>): this {
    super.setOrientation(orientation);
    this._iRoom = undefined;
    this._switchOrientation();
    return this;
  }

  getCalculatedSizes(): Sizes {
    return this._aSizes;
  }

  /** Sets whether the areas follow the pointer during a move (the default), or glide into place after it. */
  setLiveResize(live: boolean): this {
    this._bLiveResize = live;
    this.invalidate();
    return this;
  }

  getLiveResize(): boolean {
    return this._bLiveResize;
  }

  /** Sets whether the bars are tab stops and can be moved by keys. By default they are. */
  setKeyboardSupport(supported: boolean): this {
    this._bKeyboardSupport = supported;
    this._delayedResize();
    return this;
  }

  onLayoutDataChange(): void {
    this._delayedResize();
  }

  _getText(key: string): string {
    return libraryText(key);
  }

  _switchOrientation(): void {
    const isHorizontal = this.getOrientation() === Orientation.Horizontal;
    this._oAxis = axisFor(isHorizontal, isPageRTL());
    this.$().toggleClass("qelUiLoSplitterH", isHorizontal).toggleClass("qelUiLoSplitterV", !isHorizontal);
  }

  // Sizing

  /** Schedules a resize. Several requests in a row lead to a single one. */
  _delayedResize(delay = 0): void {
    if (!this.getDomRef() || this._bIsBeingDestroyed) return;
    clearDelayedCall(this._iResizeTimer);
    this._iResizeTimer = delayedCall(delay, this, "_resize");
  }

  _resize(): void {
    const root = this.getDomRef();
    if (!root) return;
    if (!isShown(root)) return this._delayedResize(RETRY_MS);
    this._stretchBars();

    const oldSizes = this.getCalculatedSizes();
    this._recalculateSizes();
    const newSizes = this.getCalculatedSizes();
    if (newSizes.every((size) => size === 0)) {
      this._iRoom = undefined;
      return this._delayedResize(RETRY_MS);
    }

    newSizes.forEach((size, index) => this._sizeArea(index, size));
    this._updateBars(newSizes);
    if (!haveSameSizes(oldSizes, newSizes)) this.fireResize({ oldSizes, newSizes });
  }

  _recalculateSizes(): void {
    const requests = this.getContentAreas()
      .map(layoutDataOf)
      .map((data) => ({ size: data?.getSize() ?? "auto", minSize: data?.getMinSize() ?? 0 }));
    this._aSizes = distributeSpace(requests, this._calculateAvailableContentSize(requests.map(({ size }) => size)));
  }

  /**
   * Returns the pixels that the areas share. Measures each bar and keeps a margin, since a zoomed page rounds each size
   * in its own way.
   */
  _calculateAvailableContentSize(sizes: string[]): number {
    const measure = (nodes: ElementSet) => nodes[this._oAxis.innerSize]() ?? 0;
    const margin = sizes.filter((size) => size.includes("%")).length + (sizes.includes("auto") ? 1 : 0);
    return [...this._bars()].reduce((space, bar) => space - measure($(bar)), this._measureRoom() - margin);
  }

  /**
   * Measures the root. One that takes its size from the areas keeps its first measure, or each resize would shrink it
   * further.
   */
  private _measureRoom(): number {
    const root = this.getDomRef();
    if (root && this._iRoom && followsContent(root, this._oAxis)) return this._iRoom;
    return (this._iRoom = this.$()[this._oAxis.innerSize]() ?? 0);
  }

  private _bars(): ElementSet {
    return this.$().children(".qelUiLoSplitterBar");
  }

  /**
   * Stretches the bars across the root. They lose their old length first, or they would keep the root from shrinking.
   */
  private _stretchBars(): void {
    const { size, crossSize } = this._oAxis;
    const bars = this._bars().css(crossSize, "");
    bars.css({ [crossSize]: `${this.$()[crossSize]()}px`, [size]: "" });
  }

  private _sizeArea(index: number, pixels: number | undefined): void {
    const { size, crossSize } = this._oAxis;
    const section = this.$(`content-${index}`).css(crossSize, "");
    if (pixels !== undefined) section.css(size, `${pixels}px`);
  }

  private _updateBars(sizes: Sizes): void {
    const resizable = this.getContentAreas().map((area) => layoutDataOf(area)?.getResizable() ?? false);
    this._bars().each((index, bar) => {
      const isResizable = Boolean(resizable[index] && resizable[index + 1]);
      bar.classList.toggle(NO_RESIZE_CLASS, !isResizable);
      bar.tabIndex = isResizable && this._bKeyboardSupport ? 0 : -1;
      bar.title = isResizable ? this._getText("SPLITTER_MOVE") : "";
      announcePosition(bar, sizes[index], sizes[index + 1]);
    });
  }

  /**
   * Starts or stops watching the size of the root, and of one bar, whose style sheet may arrive after the rendering.
   */
  private _autoResize(on: boolean): void {
    for (const id of this._aResizeListenerIds) ResizeHandler.deregister(id);
    const watched = on ? [this, ...this._bars().first()] : [];
    this._aResizeListenerIds = watched.map((target) => ResizeHandler.register(target, () => this._delayedResize()));
  }

  // Moving a bar

  /** Moves a bar from where the move began. Only a final move is stored in the layout data. */
  _resizeContents(barNum: number, pixels: number, final: boolean): void {
    if (!Number.isFinite(pixels)) {
      log.warning("Splitter: Received invalid resizing values - resize aborted.");
      return;
    }

    const pair = this.getContentAreas()
      .slice(barNum, barNum + 2)
      .map(layoutDataOf);
    const [min1, min2] = pair.map((data) => data?.getMinSize() ?? 0);
    const sizes = limitToMinimums(this._move.c1Size + pixels, this._move.c2Size - pixels, min1, min2);
    if (!final) {
      sizes.forEach((size, index) => this._sizeArea(barNum + index, size));
      return;
    }

    // An "auto" area next to a sized one gets the rest anyway, and so goes on following the splitter's size.
    const isAuto = pair.map((data) => (data?.getSize() ?? "auto") === "auto");
    pair.forEach((data, index) => {
      if (!isAuto[index] || isAuto[1 - index]) data?.setSize(`${sizes[index]}px`);
    });
  }

  /** Returns the number of the bar that the node is, or whose grip it is. */
  private _barNumberOf(node: HTMLElement): number | undefined {
    const prefix = `${this.getId()}-splitbar-`;
    const barNum = node.id.startsWith(prefix) ? parseInt(node.id.slice(prefix.length), 10) : NaN;
    return barNum >= 0 && barNum < this.getContentAreas().length - 1 ? barNum : undefined;
  }

  private _recordAreas(barNum: number): void {
    const areas = this.getContentAreas();
    const sizeOf = (index: number) =>
      this.getCalculatedSizes()[index] ?? Math.round(this.$(`content-${index}`)[this._oAxis.innerSize]() ?? 0);
    const minSizeOf = (index: number) => layoutDataOf(areas[index])?.getMinSize() ?? 0;

    this._move = {
      ...this._move,
      barNum,
      bar: this.getDomRef(`splitbar-${barNum}`),
      c1Size: sizeOf(barNum),
      c2Size: sizeOf(barNum + 1),
      c1MinSize: minSizeOf(barNum),
      c2MinSize: minSizeOf(barNum + 1),
    };
  }

  // The pointer

  ontouchstart(event: ControlEvent): void {
    this._onBarMoveStart(event);
  }

  /** Keeps the mouse from selecting text. */
  onmousedown(event: ControlEvent): void {
    if (!event.button && this._barNumberOf(event.target) !== undefined) claim(event);
  }

  private _onBarMoveStart(event: ControlEvent): void {
    const barNum = this._barNumberOf(event.target);
    if (barNum === undefined) return;
    event.setMarked();
    const start = this._positionOf(event);
    this._stopMove();
    this._oHold = followPress({
      axis: this._oAxis.size === "width" ? "x" : "y",
      begin: () => this._beginMove(barNum, start),
      move: (move) => this._onBarMove(move),
      end: (end) => this._onBarMoveEnd(end),
      cancel: () => this._finishMove(),
    });
  }

  private _beginMove(barNum: number, start: number): void {
    this._recordAreas(barNum);
    this._move.start = start;
    this._autoResize(false);
    this._showOverlay();
  }

  /** Carries a move over to the newly rendered bar, or ends it if the areas have changed. */
  private _resumeMove(): void {
    const { barNum, c1Size, c2Size } = this._move;
    if (!haveSameSizes(this._aSizes.slice(barNum, barNum + 2), [c1Size, c2Size])) return this._stopMove();
    this._recordAreas(barNum);
    this._autoResize(false);
    this._showOverlay();
  }

  _onBarMove(event: DomEvent): void {
    event.preventDefault();
    const { barNum, relStart, c1Size, c2Size, c1MinSize, c2MinSize } = this._move;
    const delta = this._deltaOf(event);
    const fits = c1Size + delta >= Math.max(c1MinSize, 0) && c2Size - delta >= Math.max(c2MinSize, 0);
    if (!fits) return;

    this._$OverlayBar?.css(this._oAxis.edge, `${relStart + delta}px`);
    if (this._bLiveResize) this._resizeContents(barNum, delta, false);
  }

  _onBarMoveEnd(event: DomEvent): void {
    this._resizeContents(this._move.barNum, this._deltaOf(event), true);
    this._finishMove();
    focus(this._move.bar);
  }

  private _positionOf(event: DomEvent): number {
    return (event.changedTouches?.[0] ?? event)[this._oAxis.coordinate];
  }

  /** Returns how far the pointer has gone towards the last area, in whole pixels. */
  private _deltaOf(event: DomEvent): number {
    const distance = Math.round(this._positionOf(event) - this._move.start);
    return this._oAxis.edge === "right" ? -distance : distance;
  }

  /** Shows the overlay, which keeps the areas from taking the pointer. Its bar stands in for the real one. */
  private _showOverlay(): void {
    const [root, bar] = [this.getDomRef(), this._move.bar];
    if (!root || !bar) return;
    const { edge, crossEdge } = this._oAxis;
    this._move.relStart = offsetFrom(edge, bar, root);

    bar.style.visibility = "hidden";
    this._$OverlayBar?.css({ [edge]: `${this._move.relStart}px`, [crossEdge]: "0" });
    this._$Overlay?.css("display", "block").appendTo(root);
  }

  /** Ends a move, and resizes the areas, which takes back whatever a live move has shown but not stored. */
  private _finishMove(): void {
    this._stopMove();
    this._move.bar?.style.removeProperty("visibility");
    this._$Overlay?.css("display", "").detach();
    this._autoResize(true);
    this._delayedResize();
  }

  private _stopMove(): void {
    this._oHold?.release();
    this._oHold = undefined;
  }

  // The keyboard

  onqelnext(event: ControlEvent): void {
    this._handleKey("inc", event);
  }

  onqelprevious(event: ControlEvent): void {
    this._handleKey("dec", event);
  }

  onqelnextmodifiers(event: ControlEvent): void {
    if (event.shiftKey) this._handleKey("incMore", event);
  }

  onqelpreviousmodifiers(event: ControlEvent): void {
    if (event.shiftKey) this._handleKey("decMore", event);
  }

  onqelpagedown(event: ControlEvent): void {
    this._handleKey("incMore", event);
  }

  onqelpageup(event: ControlEvent): void {
    this._handleKey("decMore", event);
  }

  onqelhome(event: ControlEvent): void {
    this._handleKey("min", event);
  }

  onqelend(event: ControlEvent): void {
    this._handleKey("max", event);
  }

  /** Moves the bar that is the event's target by a step of the given type: "inc", "decMore", "max" and so on. */
  _onKeyboardResize(type: string, event: Pick<DomEvent, "target">): void {
    const barNum = this._barNumberOf(event.target);
    if (barNum === undefined) return;

    this._recordAreas(barNum);
    if (!KEYBOARD_STEPS.has(type)) log.warning("[Splitter] Invalid keyboard resize type");
    this._resizeContents(barNum, KEYBOARD_STEPS.get(type) ?? 0, true);
  }

  private _handleKey(type: string, event: ControlEvent): void {
    if (!this._bKeyboardSupport || this._barNumberOf(event.target) === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    this._onKeyboardResize(type, event);
  }
}

/** Tells assistive technology which percentage of its two areas lies before a bar. */
function announcePosition(bar: HTMLElement, before = 0, after = 0): void {
  if (!getCore().getConfiguration().getAccessibility()) return;
  bar.setAttribute("aria-valuenow", String(Math.round((100 * before) / (before + after)) || 0));
}
