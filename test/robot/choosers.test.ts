import { CHOOSERS } from "./choosers";
import { testSessions } from "./run";

testSessions("choosers", CHOOSERS, { sessions: 30 });
