import type FacetFilterList from "./FacetFilterList";

const NO_SEQUENCE = -1;

/** Orders the facets of a strip. One that is removed gives up its place, and one that is added without a place goes last. */
export class FacetOrder {
  private readonly _mWasActive = new WeakMap<FacetFilterList, boolean>();

  /** Returns the active lists by ascending sequence, and among equals in the given order. */
  arrange(lists: FacetFilterList[]): FacetFilterList[] {
    for (const list of lists) {
      if (!list.getRetainListSequence()) this._followActivation(list, lists);
      this._mWasActive.set(list, list.getActive());
    }
    return lists.filter((list) => list.getActive()).sort((a, b) => a.getSequence() - b.getSequence());
  }

  private _followActivation(list: FacetFilterList, lists: FacetFilterList[]): void {
    const wasActive = this._mWasActive.get(list) ?? list.getActive();
    if (wasActive === list.getActive()) return;
    if (wasActive) {
      list.setProperty("sequence", NO_SEQUENCE, true);
    } else if (list.getSequence() === NO_SEQUENCE) {
      list.setProperty("sequence", Math.max(...lists.map((other) => other.getSequence())) + 1, true);
    }
  }
}
