/*
 * Draws element records as nested lists of buttons and reports the id of a clicked entry to the
 * callback given to the constructor. Each call of `show` rebuilds the whole list and refills the
 * map from id to entry, so `mark` finds just what the last `show` drew. The set of folded ids is
 * kept apart from the markup, which lets a branch stay folded when the list is drawn again.
 */
import { getOwn } from "../../../../kit/objects";
import { type Content, onClick, tag } from "../../markup";
import type { AssociationLink, ElementRecord } from "./elementRecords";

export interface Tree {
  tree: ElementRecord[];
  /** By class name. */
  breakpointCounts: Record<string, number>;
}

const SELECTED = "qelUiSupportControlTreeSelected";

/** The application's elements as nested lists. It remembers across drawings which branches are folded. */
export class TreeView {
  readonly node = tag("div", { id: "qelUiSupportControlTreeArea" });
  private readonly _oFolded = new Set<string>();
  private readonly _mEntries = new Map<string, HTMLElement>();

  constructor(private readonly _fnSelect: (id: string) => void) {}

  show({ tree, breakpointCounts }: Tree): void {
    this._mEntries.clear();
    this.node.replaceChildren(this._list(tree, breakpointCounts));
  }

  /** Marks an element's entry, and brings it into view. */
  mark(id: string): void {
    // The old mark goes before the lookup, so an id without an entry leaves nothing marked.
    this.node.querySelector(`.${SELECTED}`)?.classList.remove(SELECTED);
    const entry = this._mEntries.get(id);
    if (!entry) return;

    entry.classList.add(SELECTED);
    for (let item = entry.closest("ul")?.closest("li"); item; item = item.parentElement?.closest("li")) {
      // Unfolding goes through a click so that the button's handler updates `_oFolded` and the
      // attribute together. The walk starts at the list around the entry, so the entry's own
      // children stay folded if they were.
      item.querySelector<HTMLElement>(":scope > [aria-expanded=false]")?.click();
    }
    entry.scrollIntoView({ block: "nearest" });
  }

  private _list(entries: (ElementRecord | AssociationLink)[], counts: Tree["breakpointCounts"]): HTMLElement {
    const items = entries.map((entry) =>
      tag("li", {}, "isAssociationLink" in entry ? this._link(entry) : this._element(entry, counts)),
    );
    return tag("ul", { class: "qelUiSupportControlTreeList" }, items);
  }

  /**
   * A link is not put into `_mEntries`; `mark` with its id therefore leads to the element's own
   * entry and not to this reference.
   */
  private _link({ id, name, type }: AssociationLink): Content {
    const entry = tag("button", { class: "qelUiControlTreeLink", title: type }, `${name} → ${id}`);
    return onClick(entry, () => this._fnSelect(id));
  }

  private _element(record: ElementRecord, counts: Tree["breakpointCounts"]): Content {
    const { id, type, aggregation, association, isAssociation } = record;
    const count = getOwn(counts, type);
    const entry = tag(
      "button",
      { title: type, class: isAssociation && "qelUiControlTreeLink" },
      tag("b", {}, type.split(".").at(-1)),
      ` ${id}`,
      count && tag("span", { class: "qelUiSupportControlTreeBreakpointCount", title: "Breakpoints" }, count),
    );
    this._mEntries.set(id, entry);
    onClick(entry, () => this._fnSelect(id));

    const children = [...aggregation, ...association];
    return children.length === 0 ? entry : [this._foldButton(id), entry, this._list(children, counts)];
  }

  private _foldButton(id: string): HTMLElement {
    const expanded = String(!this._oFolded.has(id));
    const attributes = { class: "qelUiControlTreeIcon", "aria-label": `Children of ${id}`, "aria-expanded": expanded };
    return onClick(tag("button", attributes), (button) => {
      // `delete` returns true if the id was folded, which already unfolds it; otherwise the id is
      // added.
      if (!this._oFolded.delete(id)) this._oFolded.add(id);
      button.ariaExpanded = String(!this._oFolded.has(id));
    });
  }
}
