import { isA } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { containsOrEquals, domById, owningControl } from "../../kit/dom";
import type { BusListener } from "../runtime/EventBus";
import { rootOf } from "./content";
import type Popup from "./Popup";
import type { Anchor } from "./positions";
import { CHANNEL, eventIdOf, type PopupRequest, send } from "./protocol";
import { shownPopups } from "./stacking";

type Subscription = [request: PopupRequest, listener: BusListener<never>];

/**
 * A popup's ties to the popup it was opened from and to those opened from it. Popups know each other only by id, and
 * talk over the event bus.
 */
export class Family {
  private _bSubscribed = false;
  /** The ids under which this popup stands in the child lists of others, by the id of the parent. */
  private readonly _mAnnounced = new Map<string, Set<string>>();
  private readonly _aSubscriptions: Subscription[];

  constructor(private readonly _oPopup: Popup) {
    const popup = _oPopup;
    this._aSubscriptions = [
      ["addFocusableContent", (_channel, _eventId, { id }: { id: string }) => this.adopt(id)],
      ["removeFocusableContent", (_channel, _eventId, { id }: { id: string }) => popup.removeChildPopup(id)],
      ["closePopup", () => popup.close(popup._getAutoCloseDuration())],
      ["onFocusEvent", (...args) => popup.onFocusEvent(...args)],
      ["increaseZIndex", (...args) => popup._increaseMyZIndex(...args)],
    ];
  }

  setSubscribed(subscribed: boolean): void {
    if (subscribed === this._bSubscribed) return;
    this._bSubscribed = subscribed;
    const bus = getCore().getEventBus();
    for (const [request, listener] of this._aSubscriptions) {
      const eventId = eventIdOf(request, this._oPopup._popupUID);
      bus[subscribed ? "subscribe" : "unsubscribe"](CHANNEL, eventId, listener, this._oPopup);
    }
  }

  /** Returns the id of the other popup in which an anchor lies; by default the anchor that was used last. */
  findParent(anchor: Anchor | null | undefined = this._oPopup._oLastPosition?.of): string | undefined {
    const id = anchor ? this._oPopup.getParentPopupId(anchor) : undefined;
    return id === this._oPopup._popupUID ? undefined : id;
  }

  announce(parentId: string, contentId: string): void {
    const ids = [contentId, this._oPopup._popupUID];
    for (const id of ids) this._oPopup.addChildToPopup(parentId, id);
    this._mAnnounced.set(parentId, new Set([...(this._mAnnounced.get(parentId) ?? []), ...ids]));
  }

  /** Takes the popup out of its parents' child lists, which would otherwise fill up with destroyed popups. */
  withdraw(): void {
    for (const [parentId, ids] of this._mAnnounced) {
      for (const id of ids) send("removeFocusableContent", parentId, { id });
    }
    this._mAnnounced.clear();
  }

  adopt(id: string): void {
    if (!this._oPopup.getChildPopups().includes(id)) this._oPopup.addChildPopup(id);
  }

  closeChildren(): void {
    for (const id of this._oPopup.getChildPopups()) this._oPopup.closePopup(id);
  }

  raiseChildren(): void {
    for (const id of this._oPopup.getChildPopups()) this._oPopup.increaseZIndex(id, true);
  }

  /** Tells whether the popup was opened from another one that is still shown. */
  hasParent(): boolean {
    return [...shownPopups].some((other) => other.getChildPopups().includes(this._oPopup._popupUID));
  }

  /** Returns the popup's root, and the nodes of its child popups and auto-close areas. */
  getNodes(): HTMLElement[] {
    const children = this._oPopup.getChildPopups().flatMap((id) => domById(id) ?? []);
    return [...this._oPopup._$(false, true), ...children];
  }

  /** Tells whether a node lies in the popup, in an auto-close area, or in a popup that descends from this one. */
  contains(target: EventTarget | null): boolean {
    const ids = new Set(this._oPopup.getChildPopups());
    // A child is shown later than its parent, so one pass reaches every generation.
    for (const other of shownPopups) {
      if (ids.has(other._popupUID)) for (const id of other.getChildPopups()) ids.add(id);
    }
    const nodes = [...rootOf(this._oPopup.getContent()), ...[...ids].map((id) => domById(id))];
    return nodes.some((node) => containsOrEquals(node, target));
  }

  /** Tells whether a node belongs to a control in the popup, as does the dialog in which a phone lists a select's items. */
  owns(target: EventTarget | null): boolean {
    const [root] = rootOf(this._oPopup.getContent());
    for (let owner: ManagedObject | null | undefined = owningControl(target); owner; owner = owner.getParent()) {
      if (isA(owner, "qel.ui.core.Element") && containsOrEquals(root, owner.getDomRef())) return true;
    }
    return false;
  }
}
