/*
 * Asks testSessions for 30 sessions with choosers, 20 with panels.
 */
import { CHOOSERS } from "./choosers";
import { PANELS } from "./panels";
import { testSessions } from "./run";

testSessions("choosers", CHOOSERS, { sessions: 30 });
testSessions("panels", PANELS, { sessions: 20 });
