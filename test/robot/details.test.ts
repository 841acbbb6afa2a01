/*
 * Passes the list-and-form screens to testSessions as "details".
 */
import { DETAILS } from "./details";
import { testSessions } from "./run";

testSessions("details", DETAILS);
