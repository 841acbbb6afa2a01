/*
 * Plays the containers of PAGES as the group "pages", without further options.
 */
import { PAGES } from "./containers";
import { testSessions } from "./run";

testSessions("pages", PAGES);
