import { expect, it } from "vitest";
import { getCore } from "../../src/kit/core";
import { useFakeClock } from "../sweeps/clock";
import { FIELDS } from "./fields";
import { realHands } from "./hands";
import { makePlan, type Plan, shorten } from "./plan";
import { type Group, play } from "./session";
import { keepInMemory } from "./sources";

export interface Finding {
  /** By which the session can be played again: "rows 17". */
  name: string;
  fault: string;
  /** What the session needs to fail. */
  field: string;
  changes: string[];
  story: string[];
}

declare module "vitest" {
  interface TaskMeta {
    findings?: Finding[];
  }
}

/** How many sessions the suite plays for each group of containers. */
const FIXED_SESSIONS = 90;
/** Further failures are reported as they are, since shortening takes longer than playing. */
const MOST_SHORTENED = 20;

const { VITE_ROBOT_SESSIONS, VITE_ROBOT_FROM } = import.meta.env;

/**
 * Declares the sessions with a group of containers: a fixed set in the suite, or the longer search that `npm run robot`
 * has asked for.
 */
export function testSessions(
  group: string,
  containers: Group["containers"],
  { sessions = FIXED_SESSIONS, ...settings }: Partial<Group> & { sessions?: number } = {},
): void {
  const shared: Group = { containers, fields: FIELDS, source: keepInMemory, ...settings };
  const from = Number(VITE_ROBOT_FROM || 0);
  const count = Number(VITE_ROBOT_SESSIONS || sessions);
  useFakeClock();

  it(`${group}: a person's work stays where it is`, { timeout: 24 * 3_600_000 }, async ({ task }) => {
    const fails = async (plan: Plan) => !!(await play(plan, shared)).fault;
    const findings: Finding[] = (task.meta.findings = []);
    for (let seed = from; seed < from + count; seed++) {
      const name = `${group} ${seed}`;
      let plan = makePlan(name, shared);
      let outcome = await play(plan, shared);
      if (!outcome.fault) continue;
      if (findings.length < MOST_SHORTENED) plan = await shorten(plan, fails);
      outcome = await play(plan, shared);
      const { fault } = await play(plan, shared, realHands);
      if (fault !== outcome.fault) outcome.story.push(`(With the browser's own input: ${fault ?? "no fault"})`);
      findings.push({
        name,
        fault: outcome.fault ?? "It fails only now and then",
        field: containers[plan.container].only ? plan.container : plan.field,
        changes: plan.deeds.flatMap(({ changes }) => changes.map(({ kind }) => kind)),
        story: outcome.story,
      });
    }
    getCore().getConfiguration().setLanguage("en-US");
    findings.sort((one, other) => one.story.length - other.story.length);
    const [shortest] = findings;
    expect(shortest && [`${shortest.name}: ${shortest.fault}`, ...shortest.story].join("\n")).toBeUndefined();
  });
}
