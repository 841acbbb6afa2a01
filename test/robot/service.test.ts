import { COMMANDS } from "./commands";
import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { FIELDS } from "./fields";
import { PANELS } from "./panels";
import { testSessions } from "./run";
import { keepInService } from "./sources";

// A property of an entity holds neither a list nor, in this service, a date.
const fields = Object.fromEntries(Object.entries(FIELDS).filter(([, { initial }]) => typeof initial(0) !== "object"));

testSessions("service", { ...ROWS, ...BOXES, ...PAGES, ...FORMS }, { fields, source: keepInService });
testSessions("served", COMMANDS, { fields, source: keepInService, sessions: 20 });
testSessions("offered", PANELS, { fields, source: keepInService, sessions: 20 });
