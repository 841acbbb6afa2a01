/*
 * Plays crowded sessions, with up to twelve changes during one deed, on whole screens and on
 * nested lists.
 */
import { keepInGroups, NESTED } from "./nested";
import { testSessions } from "./run";
import { SCREEN_FIELDS, SCREENS } from "./screens";
import { CROWDED_CHANGES } from "./world";

const crowded = { fields: SCREEN_FIELDS, changes: CROWDED_CHANGES, mostChanges: 12 };

testSessions("screens", SCREENS, { ...crowded, sessions: 50 });
testSessions("nested", NESTED, { ...crowded, source: keepInGroups, sessions: 30 });
