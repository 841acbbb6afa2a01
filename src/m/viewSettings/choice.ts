import { getCore } from "../../kit/core";
import { type ChoiceName, CHOICES } from "./state";
import type ViewSettingsDialog from "./ViewSettingsDialog";
import ViewSettingsItem from "./ViewSettingsItem";

/** Keeps an association of the dialog and the `selected` properties of its candidates in step, whichever was set last. */
export class SingleChoice {
  /** The association names an item that was not among the candidates when it was set. */
  private isAhead = false;
  private item?: ViewSettingsItem;
  /** The candidates that were selected at the last look. */
  private selected: ViewSettingsItem[] = [];

  constructor(
    private readonly dialog: ViewSettingsDialog,
    private readonly name: ChoiceName,
  ) {}

  candidates(): ViewSettingsItem[] {
    return this.dialog.getAggregation<ViewSettingsItem[]>(CHOICES[this.name], []);
  }

  /** Sets the association, and selects its item alone. */
  set(item: ViewSettingsItem | string | null | undefined): void {
    this.dialog.setAssociation(this.name, item, true);
    const chosen = (this.item = this.lookUp()?.setSelected(true));
    for (const candidate of this.candidates()) candidate.setSelected(candidate === chosen);
    this.selected = chosen ? [chosen] : [];
    this.isAhead = Boolean(item) && !(chosen && this.candidates().includes(chosen));
  }

  /** Returns the chosen item, after following what a model or the application has done to the candidates. */
  get(): ViewSettingsItem | undefined {
    const named = this.isAhead ? this.lookUp() : undefined;
    if (named && !this.candidates().includes(named)) return named;
    if (named) this.set(named);

    const selected = this.candidates().filter((item) => item.getSelected());
    // Where a model has left several items selected, the one that has joined them last counts.
    const latest = selected.find((item) => !this.selected.includes(item));
    this.selected = selected;
    const chosen = latest ?? selected.find((item) => item === this.item) ?? selected.at(0);
    if (chosen || !this.isAhead) this.adopt(chosen);
    return this.item;
  }

  private adopt(item: ViewSettingsItem | undefined): void {
    this.item = item;
    this.isAhead = false;
    this.dialog.setAssociation(this.name, item, true);
  }

  private lookUp(): ViewSettingsItem | undefined {
    const item = getCore().byId(this.dialog.getAssociation<string>(this.name));
    return item instanceof ViewSettingsItem ? item : undefined;
  }
}
