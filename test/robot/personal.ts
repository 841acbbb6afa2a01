// Where a person groups a table, sets it up in a dialog, chooses several entries, or takes some away.

import type Control from "../../src/core/Control";
import type MultiInput from "../../src/m/multiInput/MultiInput";
import type P13nDialog from "../../src/m/p13n/P13nDialog";
import type P13nPanel from "../../src/m/p13n/P13nPanel";
import type SelectDialog from "../../src/m/selectDialog/SelectDialog";
import type Token from "../../src/m/token/Token";
import { inPage, inPopup } from "./commands";
import type { Container, Parts } from "./containers";
import { make } from "./make";
import { chooseColumn, columns } from "./panels";

/**
 * The keys are more than labels: the names of settings, event parameters and methods are put
 * together from them, so they have to keep this spelling.
 */
const KINDS = { Sort: "P13nSortPanel", Group: "P13nGroupPanel" } as const;

interface Changed {
  getParameter(name: string): { getColumnKey(): string };
}

/** A panel that tells the key of each column that is chosen. */
function panelOf(kind: keyof typeof KINDS, { records }: Parts, onChoice: (key: string) => void): P13nPanel {
  // For "Group" this reads the parameter "groupItemData".
  const note = (changed: Changed) => onChoice(changed.getParameter(`${kind.toLowerCase()}ItemData`).getColumnKey());
  // For "Sort" the last two settings become addSortItem and updateSortItem, so a new condition and
  // a changed one are told alike.
  return make(`m.${KINDS[kind]}`, {
    title: kind,
    type: kind.toLowerCase(),
    items: { ...records, template: make(columns.className, columns.settings) },
    [`add${kind}Item`]: note,
    [`update${kind}Item`]: note,
  }) as P13nPanel;
}

const findColumn = (panel: P13nPanel, key: string) =>
  panel.getItems().find((item) => item.getColumnKey() === key) as Control | undefined;

/**
 * Calls removeAllSortItems or removeAllGroupItems, by a name that the type does not know, hence
 * the cast.
 */
const forgetChoices = (kind: keyof typeof KINDS, panel: P13nPanel) =>
  (panel as object as Record<string, () => void>)[`removeAll${kind}Items`]();

const grouping: Container = {
  ...inPage((parts) => {
    // The callback uses the panel that this very call returns, which works because it runs only on
    // a later choice.
    const panel = panelOf("Group", parts, (key) => {
      parts.report(findColumn(panel, key)!);
      // Waits for the running event to end, so that the panel does not lose the condition it is
      // just handling.
      queueMicrotask(() => forgetChoices("Group", panel));
    });
    return panel;
  }),
  press: chooseColumn,
};

/** Nothing counts before the person presses OK. */
const inDialog = (kind: keyof typeof KINDS): Container => ({
  ...inPopup<P13nDialog>(
    (parts) => {
      // Both panels write here, and the latest choice in either one wins. It lives as long as the
      // dialog, across several openings.
      let chosen = "";
      const kinds = ["Sort", "Group"] as const;
      const panels = kinds.map((each) => panelOf(each, parts, (key) => (chosen = key)));
      const ok = () => {
        // The first panel will do for both kinds, since both are bound to the same records and so
        // have the same keys.
        const column = findColumn(panels[0], chosen);
        if (column) parts.report(column);
        dialog.close();
        chosen = "";
        // Both panels are emptied after each OK, so that choices from one round do not remain for
        // the next.
        kinds.forEach((each, index) => forgetChoices(each, panels[index]));
      };
      const dialog = make("m.P13nDialog", { panels, ok }) as P13nDialog;
      return dialog;
    },
    (dialog) => dialog.open(),
  ),
  // The kind is also the title of its panel, so pressing that text leads to the right panel before
  // the column is chosen.
  press: (person) => [...person.pressAlone(kind), ...chooseColumn(person), ...person.pressAlone("OK")],
});

/** The choices stay until the person presses OK. */
const several: Container = {
  ...inPopup<SelectDialog>(
    ({ records, report }) => {
      // The event carries a list of items, and each one is reported, so an entry selected by
      // mistake would show up as well.
      const confirm = (event: { getParameter(name: "selectedItems"): Control[] }) => {
        for (const item of event.getParameter("selectedItems")) report(item);
      };
      const template = make("m.StandardListItem", { title: "{name}" });
      return make("m.SelectDialog", { multiSelect: true, items: { ...records, template }, confirm });
    },
    (dialog) => dialog.open(),
  ),
  isSelected: true,
  // The name may stand in the page and in the dialog at once. pressAlone prefers a match inside
  // the static area, and otherwise takes the last one.
  press: (person) => [...person.pressAlone(person.name), ...person.pressAlone("OK")],
};

/** The application keeps what it is asked to remove. */
const tokens: Container = {
  ...inPage(({ records, report }) => {
    const template = make("m.Token", { key: "{id}", text: "{name}" });
    const tokenChange = (event: { getParameter(name: "type" | "token"): unknown }) => {
      // Changes of other types, such as added tokens, are not what the person asked for here and
      // are passed over.
      if (event.getParameter("type") !== "removed") return;
      report(event.getParameter("token") as Token);
      // The record is still in the data, so the tokens are built anew from their binding to bring
      // back the one that was taken away. This waits until the input has finished its own removal.
      queueMicrotask(() => input.updateAggregation("tokens"));
    };
    const input = make("m.MultiInput", { tokens: { ...records, template }, tokenChange }) as MultiInput;
    return input;
  }),
  // Finds the nearest node after the record's name whose id ends in "-icon". Keys are replaced by
  // the mouse for this.
  press: (person) => person.withPointer().pressField("[id$=-icon]"),
};

export const PERSONAL: Record<string, Container> = {
  P13nGroupPanel: grouping,
  "sorting in a P13nDialog": inDialog("Sort"),
  "grouping in a P13nDialog": inDialog("Group"),
  "SelectDialog for several": several,
  "removal in a MultiInput": tokens,
};
