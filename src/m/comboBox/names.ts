import type { ValueState } from "../../core/enums";

/** The style class of a combo box whose arrow is pressed or whose picker is open. */
export const PRESSED = "qelMComboBoxBasePressed";

/** The custom data entries of an item: its row in the list, and while a multi-combo box has it selected, its token. */
export const DATA_PREFIX = "qelMComboBoxBase";
export const LIST_ITEM_KEY = `${DATA_PREFIX}ListItem`;
export const TOKEN_KEY = `${DATA_PREFIX}Token`;

export function stateClasses(state: ValueState): string[] {
  return state === "None" ? [] : ["qelMComboBoxState", `qelMComboBox${state}`];
}
