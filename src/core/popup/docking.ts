import { isA, type Optional } from "../../base/classes";
import { isPageRTL } from "../../kit/core";
import { viewportSize } from "../../kit/device/root";
import type { Rect } from "../../kit/dom";
import { position as placeElement } from "../../platform/position";
import { OpenState } from "../enums";
import { trace } from "../rendering/successor";
import { redockSoon } from "./anchoring";
import { adoptSuccessor, keepInSight } from "./following";
import type Popup from "./Popup";
import * as positions from "./positions";
import type { Anchor, AnchorNode, PopupPosition, PositionArguments } from "./positions";

/** The steps by which a popup turns a position into a place on the page. */
export interface DockingMethods {
  _createPosition(...place: PositionArguments): PopupPosition;
  /** Places the root node, and notes the position and where its anchor is. */
  _applyPosition(position: PopupPosition): void;
  /** Pins a docked popup by its right edge if it should grow to the left. */
  _fixPositioning(position: PopupPosition, rtl: boolean): void;
  /** Returns the horizontal and vertical offset of the stored position, as they were written. */
  _getPositionOffset(): string[];
  _convertPositionRTL(position: PopupPosition, rtl: boolean): PopupPosition;
  _mirrorOffset(offset: string): string;
  _resolveReference(position: PopupPosition): PopupPosition;
  _getOfDom(anchor: Optional<Anchor>): AnchorNode | null;
  _calcOfRect(anchor: Optional<Anchor>): Rect | null;
}

export const docking: DockingMethods & ThisType<Popup> = {
  _createPosition(...place) {
    return positions.createPosition(this._oDefaultPosition, place);
  },

  _applyPosition(position) {
    const root = this._$();
    if (position === this._oLastPosition) adoptSuccessor(this, position);
    if (this._fnFindAnchor?.() !== this._getOfDom(position.of)) this._oHeldOfRect = null;
    keepInSight(this, position);
    if (typeof position.at === "object") positions.placeAtCoordinates(root, position.at);
    else if (root.length > 0) dock(this, root[0], position);
    this._oLastPosition = position;
    this._oLastOfRect = this._calcOfRect(position.of);
    this._oPlacedIn = viewportSize();
    const anchor = this._getOfDom(position.of);
    if (!(anchor instanceof HTMLElement)) this._fnFindAnchor = undefined;
    else if (anchor.isConnected) this._fnFindAnchor = trace(anchor);
    // The anchors of child popups have moved along.
    if (this.getOpenState() === OpenState.OPEN && this.getChildPopups().length > 0) redockSoon();
  },

  _fixPositioning({ my }, rtl) {
    if (positions.growsToTheLeft(my, rtl)) positions.pinToRightEdge(this._$());
  },

  _getPositionOffset() {
    return positions.offsetsOf(this._oPosition);
  },

  _convertPositionRTL: positions.resolveDirection,
  _mirrorOffset: positions.mirrorOffset,

  _resolveReference(position) {
    return isA(position.of, "qel.ui.core.Element") ? { ...position, of: position.of.getDomRef() } : position;
  },

  _getOfDom: positions.nodeOfAnchor,

  _calcOfRect(anchor) {
    return positions.rectOfNode(this._getOfDom(anchor));
  },
};

function dock(popup: Popup, root: HTMLElement, position: PopupPosition): void {
  const rtl = isPageRTL();
  const { my, at, of, collision } = positions.withOffsetInMy(popup._convertPositionRTL(position, rtl));
  root.style.display = "block";
  placeElement(root, { my, at: String(at), of: popup._oHeldOfRect ?? positions.resolveElement(of), collision });
  popup._fixPositioning(position, rtl);
}
