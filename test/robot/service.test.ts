import FirstModel from "../../src/model/odata/v1/ODataModel";
import SecondModel from "../../src/model/odata/v2/ODataModel";
import { COMMANDS } from "./commands";
import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { FIELDS } from "./fields";
import { PANELS } from "./panels";
import { testSessions } from "./run";
import { keepInBusyService, keepInService } from "./sources";
import { CHANGES } from "./world";

// A property of an entity holds neither a list nor, in this service, a date.
const fields = Object.fromEntries(Object.entries(FIELDS).filter(([, { initial }]) => typeof initial(0) !== "object"));

const containers = { ...ROWS, ...BOXES, ...PAGES, ...FORMS };

testSessions("service", containers, { fields, source: keepInService });
testSessions("served", COMMANDS, { fields, source: keepInService, sessions: 20 });
testSessions("offered", PANELS, { fields, source: keepInService, sessions: 20 });

// A list is empty after its filter has failed.
const changes = CHANGES.filter((kind) => kind !== "filter");
const busy = { fields, changes, sessions: 30 };

testSessions("busy", containers, { ...busy, source: keepInBusyService(SecondModel) });
testSessions("elder", containers, { ...busy, source: keepInBusyService(FirstModel) });
