import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { FIELDS } from "./fields";
import { testSessions } from "./run";
import { keepInService } from "./sources";

// A property of an entity holds no list.
const fields = Object.fromEntries(Object.entries(FIELDS).filter(([, { initial }]) => !Array.isArray(initial(0))));

testSessions("service", { ...ROWS, ...BOXES, ...PAGES, ...FORMS }, { fields, source: keepInService });
