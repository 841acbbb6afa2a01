/*
 * Tries the large fields in rows, forms, details and a choice of boxes and pages, with sessions
 * set to 30.
 */
import { BOXES, formContainers, FORMS, PAGES, ROWS } from "./containers";
import { DETAILS } from "./details";
import { LARGE_FIELDS } from "./largeFields";
import { testSessions } from "./run";

const { VBox, Grid } = BOXES;
const { IconTabBar, Dialog } = PAGES;

testSessions(
  "large",
  { ...ROWS, VBox, Grid, IconTabBar, Dialog, ...FORMS, formContainers, ...DETAILS },
  { fields: LARGE_FIELDS, sessions: 30 },
);
