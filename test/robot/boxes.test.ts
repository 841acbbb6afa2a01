/*
 * Passes the simple layout containers to testSessions as "boxes".
 */
import { BOXES } from "./containers";
import { testSessions } from "./run";

testSessions("boxes", BOXES);
