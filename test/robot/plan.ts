// What is to happen in a session, as plain data that follows from a number and can be made shorter.

import { DEVICES } from "./person";
import { Random } from "./random";
import { SURROUNDINGS } from "./surroundings";
import type { Group } from "./session";
import { type Change, CHANGES } from "./world";

const DEEDS = ["enter", "enter", "enter", "enter", "press", "pressRow", "tick"] as const;
const LEAVINGS = ["Enter", "Tab", "press", "none"] as const;

/** What a person does with one record. */
export interface Deed {
  kind: (typeof DEEDS)[number];
  device: (typeof DEVICES)[number];
  record: number;
  choice: number;
  /** How the person leaves a text field. */
  leaving: (typeof LEAVINGS)[number];
  /** What happens meanwhile, each after one of the person's acts. */
  changes: (Change & { after: number })[];
}

export interface Plan {
  /** From which it follows. */
  name: string;
  container: string;
  surrounding: string;
  field: string;
  size: number;
  language: string;
  deeds: Deed[];
}

export function makePlan(name: string, { containers, fields, changes = CHANGES, mostChanges = 3 }: Group): Plan {
  const random = new Random(name);
  const makeChange = () => ({
    kind: random.pick(changes),
    at: random.below(12),
    copies: random.chance(0.5),
    isInChoices: random.chance(0.3),
    isHasty: random.chance(0.3),
    after: random.below(10),
  });
  return {
    name,
    container: random.pick(Object.keys(containers)),
    surrounding: random.chance(0.5) ? "page" : random.pick(Object.keys(SURROUNDINGS)),
    field: random.pick(Object.keys(fields)),
    size: 2 + random.below(5),
    language: random.pick(["en", "de"]),
    deeds: Array.from({ length: 1 + random.below(3) }, () => ({
      kind: random.pick(DEEDS),
      device: random.pick(DEVICES),
      record: random.below(5),
      choice: random.below(5),
      leaving: random.pick(LEAVINGS),
      changes: Array.from({ length: random.below(mostChanges + 1) }, makeChange),
    })),
  };
}

/** Everything that is a little less than the plan. */
function* simplify(plan: Plan): Generator<Plan> {
  const withDeed = (index: number, ...deeds: Deed[]) => ({ ...plan, deeds: plan.deeds.toSpliced(index, 1, ...deeds) });
  for (const [index, deed] of plan.deeds.entries()) {
    const { changes, leaving, device } = deed;
    if (plan.deeds.length > 1) yield withDeed(index);
    for (const [position, change] of changes.entries()) {
      yield withDeed(index, { ...deed, changes: changes.toSpliced(position, 1) });
      for (const flag of ["copies", "isHasty"] as const) {
        const simpler = { ...change, [flag]: false };
        if (change[flag]) yield withDeed(index, { ...deed, changes: changes.with(position, simpler) });
      }
    }
    if (leaving !== "Tab") yield withDeed(index, { ...deed, leaving: "Tab" });
    if (device !== "mouse") yield withDeed(index, { ...deed, device: "mouse" });
  }
  if (plan.surrounding !== "page") yield { ...plan, surrounding: "page" };
  if (plan.size > 2) yield { ...plan, size: plan.size - 1 };
  if (plan.language !== "en") yield { ...plan, language: "en" };
}

/** Returns the shortest plan found that still fails. */
export async function shorten(plan: Plan, fails: (plan: Plan) => Promise<boolean>): Promise<Plan> {
  for (const candidate of simplify(plan)) {
    if (await fails(candidate)) return shorten(candidate, fails);
  }
  return plan;
}
