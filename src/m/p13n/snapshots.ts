import { equal } from "../../kit/objects";

/**
 * Remembers what a panel has made of its items. The properties of an item can change after it was added, for instance
 * when its model arrives, and the panel has to catch up.
 */
export class Snapshots<Item extends object, Snapshot> {
  private readonly taken = new WeakMap<Item, Snapshot>();

  constructor(private readonly read: (item: Item) => Snapshot) {}

  take(items: readonly Item[]): void {
    for (const item of items) this.taken.set(item, this.read(item));
  }

  of(item: Item): Snapshot | undefined {
    return this.taken.get(item);
  }

  /** Returns the items that differ from their snapshots. Skips those that have none. */
  changedAmong(items: readonly Item[]): Item[] {
    return items.filter((item) => this.taken.has(item) && !equal(this.taken.get(item), this.read(item)));
  }
}
