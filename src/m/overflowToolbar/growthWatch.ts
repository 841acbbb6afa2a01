import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type OverflowToolbar from "./OverflowToolbar";

const CONTENT_CHANGES = { subtree: true, childList: true, characterData: true, attributeFilter: ["class"] };

const widthOf = (item: Control) => (isA(item, "qel.m.ToolbarSpacer") ? 0 : (item.getDomRef()?.offsetWidth ?? 0));

/** Notices items that grow without a change of their own properties, such as a select whose entries arrive late. */
export class GrowthWatch {
  private _mWidths = new WeakMap<Control, number>();
  private readonly _oObserver = new MutationObserver(() => this._oToolbar._doLayout());

  constructor(private readonly _oToolbar: OverflowToolbar) {}

  /** Notes the present widths of the items. Call it while all of them are shown. */
  noteWidths(): void {
    this._mWidths = new WeakMap(this._oToolbar.getContent().map((item) => [item, widthOf(item)]));
  }

  /** Tells whether the content sticks out of the toolbar because an item is wider than noted, or new. */
  hasOutgrown(): boolean {
    const root = this._oToolbar.getDomRef();
    if (!root || root.scrollWidth <= root.clientWidth) return false;
    return this._oToolbar._getVisibleContent().some((item) => widthOf(item) > (this._mWidths.get(item) ?? 0) + 1);
  }

  /** Lays the toolbar out whenever the markup inside it changes, until `stop`. */
  start(): void {
    const root = this._oToolbar.getDomRef();
    if (root) this._oObserver.observe(root, CONTENT_CHANGES);
  }

  stop(): void {
    this._oObserver.disconnect();
  }
}
