import { testSessions } from "./run";
import { SCREEN_FIELDS, SCREENS } from "./screens";
import { CROWDED_CHANGES } from "./world";

testSessions("screens", SCREENS, { fields: SCREEN_FIELDS, changes: CROWDED_CHANGES, mostChanges: 12, sessions: 60 });
