// What the rows offer to the user, and what the user has made of it.

import { libraryText } from "../../shared/texts";
import { addChoice, type Choice, offerChoices, selectDefault, selectFirst, showChoiceAsTooltip } from "./choices";
import { conditionText } from "./conditionText";
import type P13nConditionPanel from "./P13nConditionPanel";
import type { Condition, KeyField } from "./records";
import { type ConditionRow, isStored, valueFieldsOf } from "./rows";
import { normalize, readValue } from "./valueFields";

interface Offer {
  /** Includes the key fields that other rows have selected. */
  fillAll?: boolean;
  /** Adds the last key field to what is on offer, rather than replacing it all. */
  appendLast?: boolean;
}

export function offerKeyFields(rows: ConditionRow[], keyFields: KeyField[], { fillAll, appendLast }: Offer): void {
  const usedKeys = new Set(fillAll ? [] : rows.map((row) => row.keyField.getSelectedKey()));
  const candidates = appendLast ? keyFields.slice(-1) : keyFields;
  for (const row of rows) {
    const select = row.keyField;
    const ownKey = select.getSelectedKey();
    const offered: Choice[] = candidates.filter(({ key }) => !key || key === ownKey || !usedKeys.has(key));
    const showsNone = row.startsWithNone && !isStored(row) && offered.every(({ key }) => key) && offered.length > 0;
    if (showsNone && !(appendLast && select.getItemByKey(""))) offered.unshift({ key: "", text: noneText() });
    if (appendLast) for (const choice of offered) addChoice(select, choice);
    else offerChoices(select, offered);

    // A row whose key field has gone shows none, until that comes back or the user chooses another.
    if (ownKey && (!showsNone || select.getItemByKey(ownKey))) select.setSelectedKey(ownKey);
    else selectFirst(select);
    if (isBlank(row) && (!ownKey || appendLast)) selectDefault(select, candidates);
    showChoiceAsTooltip(select);
  }
}

const isBlank = (row: ConditionRow) => !isStored(row) && valueFieldsOf(row).every((field) => !field.getValue());

const noneText = () => libraryText("VIEWSETTINGS_NONE_ITEM");

export function normalizeValues(panel: P13nConditionPanel, row: ConditionRow): void {
  const toUpperCase = panel.getDisplayFormat() === "UpperCase";
  for (const field of valueFieldsOf(row)) normalize(field, row.formatter, toUpperCase);
}

export function readCondition(panel: P13nConditionPanel, row: ConditionRow): Condition {
  const [first, second] = valueFieldsOf(row).map((field) => readValue(field, row.formatter));
  const choices = {
    exclude: panel.getExclude(),
    operation: row.operation.getSelectedKey(),
    keyField: row.keyField.getSelectedKey(),
    showIfGrouped: row.showIfGrouped.getSelected(),
  };
  const value = conditionText({ ...choices, value1: first.text, value2: second.text }, panel.getKeyFields());
  return { value, ...choices, value1: first.value, value2: second.value };
}
