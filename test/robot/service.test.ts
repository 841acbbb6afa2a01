/*
 * Plays the sessions against a held service instead of the page's memory, first with orderly
 * answers, then with late and failing ones for both generations of the model. All groups share the
 * same filtered fields.
 */
import FirstModel from "../../src/model/odata/v1/ODataModel";
import SecondModel from "../../src/model/odata/v2/ODataModel";
import { CHOOSERS } from "./choosers";
import { COMMANDS } from "./commands";
import { BOXES, FORMS, PAGES, ROWS } from "./containers";
import { FIELDS } from "./fields";
import { PANELS } from "./panels";
import { PERSONAL } from "./personal";
import { testSessions } from "./run";
import { keepInBusyService, keepInService } from "./sources";

// A property of an entity holds neither a list nor, in this service, a date.
const fields = Object.fromEntries(Object.entries(FIELDS).filter(([, { initial }]) => typeof initial(0) !== "object"));

const containers = { ...ROWS, ...BOXES, ...PAGES, ...FORMS };

// Without a number of its own, this group plays the default 90 sessions.
testSessions("service", containers, { fields, source: keepInService });
testSessions("served", COMMANDS, { fields, source: keepInService, sessions: 20 });
testSessions("offered", PANELS, { fields, source: keepInService, sessions: 20 });

// A busy source draws its delays and failures from the plan's name, so a plan meets the same ones
// again.
testSessions("busy", containers, { fields, source: keepInBusyService(SecondModel), sessions: 20 });
testSessions("elder", containers, { fields, source: keepInBusyService(FirstModel), sessions: 20 });

const choices = { ...COMMANDS, ...PANELS, ...CHOOSERS, ...PERSONAL };

testSessions("busyChoices", choices, { fields, source: keepInBusyService(SecondModel), sessions: 10 });
testSessions("elderChoices", choices, { fields, source: keepInBusyService(FirstModel), sessions: 10 });
