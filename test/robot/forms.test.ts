/*
 * Runs the sessions named "forms" in the containers of FORMS.
 */
import { FORMS } from "./containers";
import { testSessions } from "./run";

testSessions("forms", FORMS);
