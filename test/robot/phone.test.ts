import { COMMANDS } from "./commands";
import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { FIELDS } from "./fields";
import { testSessions } from "./run";

/** On a phone, these open a dialog with a field of its own, in which the robot cannot type. */
const IN_DIALOGS = ["DatePicker", "Input with suggestions", "MultiComboBox", "MultiInput"];

const fields = Object.fromEntries(Object.entries(FIELDS).filter(([name]) => !IN_DIALOGS.includes(name)));

testSessions("phone", { ...ROWS, ...BOXES, ...PAGES, ...FORMS, ...COMMANDS }, { fields });
