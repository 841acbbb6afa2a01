/*
 * Passes menus, tabs, tokens and similar containers to testSessions.
 */
import { COMMANDS } from "./commands";
import { testSessions } from "./run";

testSessions("commands", COMMANDS);
