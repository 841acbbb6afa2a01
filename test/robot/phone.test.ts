import { COMMANDS } from "./commands";
import { BOXES, FORMS, PAGES, ROWS, SWIPED } from "./containers";
import { FIELDS } from "./fields";
import { FRAMES } from "./frames";
import { PANELS } from "./panels";
import { testSessions } from "./run";

/** On a phone, these open a dialog with a field of its own, in which the robot cannot type. */
const IN_DIALOGS = ["DatePicker", "DatePicker by dateValue", "Input with suggestions", "MultiComboBox", "MultiInput"];

const fields = Object.fromEntries(Object.entries(FIELDS).filter(([name]) => !IN_DIALOGS.includes(name)));

/** A phone's splitter areas are too narrow for a slider. */
const { Splitter: _, ...pages } = PAGES;

testSessions("phone", { ...ROWS, ...BOXES, ...pages, ...FORMS, ...COMMANDS }, { fields });
testSessions("swipes", SWIPED, { fields, sessions: 20 });
testSessions("framed", FRAMES, { fields, sessions: 20 });
testSessions("panelled", PANELS, { fields, sessions: 20 });
