/*
 * Runs the sessions named "frames" in FRAMES, with sessions set to 30.
 */
import { FRAMES } from "./frames";
import { testSessions } from "./run";

testSessions("frames", FRAMES, { sessions: 30 });
