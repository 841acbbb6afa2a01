import { equal } from "../../kit/objects";
import type PropertyBinding from "../../model/PropertyBinding";

/** What the models behind a property have taken while its text was being typed, and what they had before. */
export class UnfinishedText {
  /** Whether the models have refused the text as it stands. */
  isRefused = false;
  private former: unknown[] = [];
  private taken: unknown[] = [];

  /**
   * Runs `write`, which stores the text as typed so far in place of what the models had before the typing. If they refuse
   * the text, they have that again.
   */
  store(parts: readonly PropertyBinding[], write: () => void): void {
    const present = parts.map((part) => part.getValue());
    // What has arrived from elsewhere since the last key is what the text replaces now.
    this.former = present.map((value, index) => (this.holds(index, value) ? this.former[index] : value));
    this.isRefused = true;
    for (const [index, part] of parts.entries()) part._oReplaced = { value: this.former[index] };
    try {
      write();
      this.isRefused = false;
    } finally {
      for (const part of parts) part._oReplaced = undefined;
      this.taken = parts.map((part) => part.getValue());
      if (this.isRefused) this.withdraw(parts);
    }
  }

  /** Gives the models back what they had before the typing, as far as nobody else has changed it since. */
  withdraw(parts: readonly PropertyBinding[]): void {
    for (const [index, part] of parts.entries()) {
      if (this.holds(index, part.getValue())) part._restoreValue(this.former[index]);
    }
    this.taken = [];
  }

  private holds(index: number, value: unknown): boolean {
    return index in this.taken && equal(value, this.taken[index]);
  }
}
