import type Control from "../../core/Control";
import { focusReturnsTo } from "../../core/rendering/keptFocus";
import { dictionary } from "../../kit/objects";
import { $, type ElementSet } from "../../platform/dom";
import type TileContainer from "./TileContainer";

export const TILE_ROOTS = ".qelMTile, .qelMCustomTile";

/** Makes a tile container one stop of the Tab key: of all its tiles, only one and the elements in it can be reached. */
export class TabOrder {
  /** The tile that the Tab key reaches. */
  private _oOpenTile?: Control;
  /** The tile that had the focus last. */
  private _oEnteredTile?: Control;
  /** Set while a rendering is about to give that tile the focus back, which must not turn the page. */
  private _bRegainsFocus = false;
  /** The two delegates of every tile. Their handlers run on the tile. */
  private readonly _aDelegates: object[];

  constructor(private readonly _oContainer: TileContainer) {
    const record = (tile: Control) => this._record(tile);
    const enter = (tile: Control) => this._enter(tile);
    const passOnIfHidden = (tile: Control) => {
      if (tile === this._oOpenTile && !tile.getVisible()) this.openAt(_oContainer.getPageFirstTileIndex());
    };
    this._aDelegates = [
      {
        onBeforeRendering(this: Control) {
          passOnIfHidden(this);
        },
        onAfterRendering(this: Control) {
          record(this);
        },
      },
      {
        onfocusin(this: Control) {
          enter(this);
        },
      },
    ];
  }

  watch(tile: Control): void {
    for (const delegate of this._aDelegates) tile.addDelegate(delegate, tile);
  }

  release(tile: Control): void {
    for (const delegate of this._aDelegates) tile.removeDelegate(delegate);
    delete this._oContainer._mFocusables?.[tile.getId()];
    if (tile === this._oOpenTile) this._oOpenTile = undefined;
  }

  /** Lets the Tab key reach the root of the first shown tile from an index on, or else of the first one at all. */
  openAt(index: number): void {
    this._recordOf(this._oOpenTile).attr("tabindex", -1);
    const tiles = this._oContainer._peekTiles();
    const isShown = (tile: Control) => tile.getVisible() && tile.getDomRef();
    this._oOpenTile = tiles.slice(index).find(isShown) ?? tiles.find(isShown);
    this._recordOf(this._oOpenTile).first().attr("tabindex", 0);
  }

  /**
   * Finds the focused tile's new index after tiles have come or gone, and keeps one tile within reach of the Tab key.
   */
  followTiles(): void {
    const container = this._oContainer;
    const index = this._oEnteredTile ? container.indexOfTile(this._oEnteredTile) : -1;
    if (index >= 0) container._iCurrentFocusIndex = index;
    this.ensureStop();
  }

  /** Gives the Tab key a tile to reach, unless it has one. */
  ensureStop(): void {
    const container = this._oContainer;
    if (!this._oOpenTile && container.getDomRef()) this.openAt(container.getPageFirstTileIndex());
  }

  private _recordOf(tile: Control | undefined): ElementSet {
    return (tile && this._oContainer._mFocusables?.[tile.getId()]) ?? $();
  }

  private _record(tile: Control): void {
    const container = this._oContainer;
    const candidates = tile.$().find(':not([tabindex="-1"])').addBack();
    const focusables = candidates.filter((index, element) => container._isFocusable(index, element));
    (container._mFocusables ??= dictionary<ElementSet>())[tile.getId()] = focusables;
    focusables.attr("tabindex", tile === this._oOpenTile ? 0 : -1);
    if (tile === this._oEnteredTile) this._bRegainsFocus = focusReturnsTo(tile.getDomRef());
  }

  private _enter(tile: Control): void {
    const container = this._oContainer;
    const index = container.indexOfTile(tile);
    if (index < 0) return;
    this._recordOf(this._oOpenTile).attr("tabindex", -1);
    this._recordOf((this._oOpenTile = tile)).attr("tabindex", 0);

    const isReturn = this._bRegainsFocus && tile === this._oEnteredTile;
    this._bRegainsFocus = false;
    this._oEnteredTile = tile;
    if (!isReturn && Math.floor(index / container._iMaxTiles) !== container._iCurrentPage) {
      container.scrollIntoView(index, false);
      container._resize();
    }
    container._handleAriaActiveDescendant();
    container._iCurrentFocusIndex = index;
  }
}

/** Tells whether an element can take the focus. Judges by the markup alone, since its tile may still be hidden. */
export function canTakeFocus(element: HTMLElement): boolean {
  const name = element.nodeName.toLowerCase();
  if (name === "area") return element.hasAttribute("href") && isUsedMap(element.parentElement);
  if (/input|select|textarea|button|object/.test(name)) return !element.hasAttribute("disabled");
  const hasTabIndex = !Number.isNaN(parseInt(element.getAttribute("tabindex") ?? "", 10));
  return hasTabIndex || (name === "a" && element.hasAttribute("href"));
}

function isUsedMap(map: HTMLElement | null): boolean {
  if (!(map instanceof HTMLMapElement) || !map.name) return false;
  return Array.from(document.images).some((image) => image.useMap === `#${map.name}`);
}

/** Returns the first tabbable element after a node, or else the first one before it. */
export function findNextTabbable(node: ElementSet): ElementSet {
  const path = node.parents().addBack();
  const firstAmong = (siblings: ElementSet) => siblings.find("*").addBack().filter(":qelTabbable").first();
  const following = firstAmong(path.nextAll());
  return following.length > 0 ? following : firstAmong(path.prevAll());
}
