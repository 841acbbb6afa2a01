/*
 * Plays the rare fields in rows, boxes, pages and forms together.
 */
import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { RARE_FIELDS } from "./rareFields";
import { testSessions } from "./run";

testSessions("rare", { ...ROWS, ...BOXES, ...PAGES, ...FORMS }, { fields: RARE_FIELDS, sessions: 30 });
