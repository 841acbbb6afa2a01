/*
 * Plays the containers of PERSONAL, with the sessions set to 30.
 */
import { PERSONAL } from "./personal";
import { testSessions } from "./run";

testSessions("personal", PERSONAL, { sessions: 30 });
