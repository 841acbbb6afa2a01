/*
 * Plays the default 90 sessions on the containers made of rows.
 */
import { ROWS } from "./containers";
import { testSessions } from "./run";

testSessions("rows", ROWS);
