import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { FIELDS } from "./fields";
import { testSessions } from "./run";
import { keepInService } from "./sources";

// A property of an entity holds no list.
const fields = Object.keys(FIELDS).filter((name) => !Array.isArray(FIELDS[name].initial(0)));

testSessions("service", { ...ROWS, ...BOXES, ...PAGES, ...FORMS }, { fields, source: keepInService });
