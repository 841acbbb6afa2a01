/*
 * Runs the shared sessions in every kind of container on data kept as XML.
 */
import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { FIELDS } from "./fields";
import { testSessions } from "./run";
import { keepInXml } from "./xmlSource";

/**
 * XML keeps each value as text, so a number or a boolean would come back as a string.
 */
const fields = Object.fromEntries(Object.entries(FIELDS).filter(([, { initial }]) => typeof initial(0) === "string"));

testSessions("xml", { ...ROWS, ...BOXES, ...PAGES, ...FORMS }, { fields, source: keepInXml, sessions: 60 });
