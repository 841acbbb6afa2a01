import { isA } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import type BaseObject from "../../base/Object";
import { getCore } from "../../kit/core";
import { focus } from "../../kit/dom";
import { log } from "../../kit/log";
import { delayedCall } from "../../kit/timers";
import { $, type ElementSet, isElementSet } from "../../platform/dom";
import { isInternetExplorer9 } from "./browsers";
import { POPUP_ATTRIBUTE, send } from "./protocol";

export interface TabChain {
  /** The calling control. */
  that: BaseObject;
  /** The focus event. */
  event: { target: { id: string } };
  /** The id of the dummy element before the content. */
  firstFocusable: string;
  /** The id of the dummy element after the footer. */
  lastFocusable: string;
  $FocusablesContent?: ArrayLike<HTMLElement>;
  $FocusablesFooter?: ArrayLike<HTMLElement>;
}

/** Finding the enclosing popup, and talking to popups by their ids. */
export interface PopupSupportMethods {
  /** Returns the root of the nearest popup around an element, a node or an element set; by default around this object. */
  getParentPopup(inner?: unknown): ElementSet;
  isInPopup(inner?: unknown): boolean;
  getParentPopupId(inner?: unknown): string | undefined;
  /** Makes a node, or another popup, count as part of a popup. */
  addChildToPopup(parentPopupId: string, childId: string): void;
  /** Stops this object from counting as part of a popup; by default of the one around it. */
  removeChildFromPopup(popupId?: string): void;
  closePopup(popupId: string): void;
  increaseZIndex(popupId: string, isParent?: boolean): void;
  /** Keeps Tab inside a popup: passes the focus from a dummy element at one end to the last or first real one. */
  focusTabChain(chain: TabChain): void;
}

const PUBLIC_METHODS = ["getParentPopup", "isInPopup", "getParentPopupId", "addChildToPopup", "removeChildFromPopup"];

const methods: PopupSupportMethods & ThisType<ManagedObject & PopupSupportMethods> = {
  getParentPopup(inner) {
    return nodesOf(inner || this).closest(`[${POPUP_ATTRIBUTE}]`);
  },

  isInPopup(inner) {
    return this.getParentPopup(inner).length > 0;
  },

  getParentPopupId(inner) {
    return this.getParentPopup(inner).attr(POPUP_ATTRIBUTE);
  },

  addChildToPopup(parentPopupId, childId) {
    send("addFocusableContent", parentPopupId, { id: childId });
  },

  removeChildFromPopup(popupId) {
    const addressee = popupId || this.getParentPopupId();
    if (addressee) send("removeFocusableContent", addressee, { id: this.getId() });
  },

  closePopup(popupId) {
    send("closePopup", popupId);
  },

  increaseZIndex(popupId, isParent = false) {
    send("increaseZIndex", popupId, { isFromParentPopup: isParent });
  },

  focusTabChain(chain) {
    const note = (message: string) => log.debug(message, "", chain.that.getMetadata().getName());
    const target = findOtherEnd(chain, note);
    if (target) delayedCall(isInternetExplorer9() ? 100 : 0, null, () => handFocusTo(target, note));
  },
};

function nodesOf(value: unknown): ElementSet {
  if (isA(value, "qel.ui.core.Element")) return value.$();
  if (isElementSet(value)) return value;
  return value instanceof Node ? $().add(value as HTMLElement) : $();
}

function findOtherEnd(chain: TabChain, note: (message: string) => void): HTMLElement | undefined {
  const { $FocusablesContent: content, $FocusablesFooter: footer } = chain;
  if (!content || !footer || content.length + footer.length === 0) return undefined;

  if (chain.event.target.id === chain.firstFocusable) {
    note("First dummy focus element was focused");
    note(footer.length > 0 ? "Last footer element will be focused" : "Last content element will be focused");
    return footer[footer.length - 1] ?? content[content.length - 1];
  }
  if (chain.event.target.id === chain.lastFocusable) {
    note("Last dummy focus element was focues");
    note(content.length > 0 ? "First content element will be focused" : "First footer element will be focused");
    return content[0] ?? footer[0];
  }
  return undefined;
}

function handFocusTo(node: HTMLElement, note: (message: string) => void): void {
  const control = getCore().byId(node.id);
  note(control ? `Focus will be handled by ${control.getMetadata().getName()}` : "oFocusDomRef will be focused");
  focus(control ?? node);
}

/** Mixin that gives an object, or the prototype of a class, the `PopupSupportMethods`: `PopupSupport.call(host)`. */
export default function PopupSupport(this: BaseObject): void {
  Object.assign(this, methods);
  this.getMetadata().addPublicMethods(PUBLIC_METHODS);
}
