// One person's session at one screen: planned from a number, played, and judged by what the person sees and the data.

import type Control from "../../src/core/Control";
import { getCore } from "../../src/kit/core";
import { owningControl } from "../../src/kit/dom";
import type ListBinding from "../../src/model/ListBinding";
import { runTimers } from "../sweeps/clock";
import type { Container } from "./containers";
import { FIELDS } from "./fields";
import { make } from "./make";
import { type Act, Person } from "./person";
import { Random } from "./random";
import { type Change, CHANGES, World } from "./world";

const LEAVINGS = ["Enter", "Tab", "click", "none"] as const;

/** What a person does with one record. */
interface Deed {
  kind: "enter" | "press";
  record: number;
  leaving: (typeof LEAVINGS)[number];
  /** What happens meanwhile, each after one of the person's acts. */
  changes: (Change & { after: number })[];
}

export interface Plan {
  container: string;
  field: string;
  size: number;
  language: string;
  deeds: Deed[];
}

export function makePlan(seed: number, containers: string[]): Plan {
  const random = new Random(seed);
  const makeChange = () => ({
    kind: random.pick(CHANGES),
    at: random.below(12),
    copies: random.chance(0.5),
    isHasty: random.chance(0.3),
    after: random.below(10),
  });
  return {
    container: random.pick(containers),
    field: random.pick(Object.keys(FIELDS)),
    size: 2 + random.below(5),
    language: random.pick(["en", "de"]),
    deeds: Array.from({ length: 1 + random.below(3) }, () => ({
      kind: random.chance(0.75) ? "enter" : "press",
      record: random.below(5),
      leaving: random.pick(LEAVINGS),
      changes: Array.from({ length: random.below(4) }, makeChange),
    })),
  };
}

export interface Outcome {
  fault?: string;
  /** The session in words. */
  story: string[];
}

const rest = async () => {
  getCore().applyChanges();
  await runTimers();
};

const clickHeading = () => new Person("", "").clickText("Trees");

/** Plays a plan on a screen of its own. */
class Session {
  readonly story: string[] = [];
  private readonly thrown: string[] = [];
  private readonly expected = new Map<string, unknown[]>();
  private readonly presses: string[] = [];
  private readonly expectedPresses: string[] = [];
  private readonly world: World;
  private readonly list: Control;
  private readonly root: Control;
  private readonly box = document.body.appendChild(document.createElement("div"));

  constructor(
    private readonly plan: Plan,
    container: Container,
  ) {
    const field = FIELDS[plan.field];
    this.world = new World(plan.size, field.initial, () => this.list.getBinding<ListBinding>(this.boundName));
    const press = (event: { getSource(): Control }) =>
      this.presses.push(String(event.getSource().getBindingContext()?.getProperty("name")));
    const card = () => [make("m.Text", { text: "{name}" }), field.make(), make("m.Button", { text: "Count", press })];
    this.list = container(card, { path: "/records" });
    this.root = make("m.VBox", { items: [make("m.Title", { text: "Trees" }), this.list] });
    this.root.setModel(this.world.model);
    this.root.placeAt(this.box);
    const configuration = getCore().getConfiguration();
    if (configuration.getLanguage() !== plan.language) configuration.setLanguage(plan.language);
    this.story.push(
      `${plan.container} with a ${plan.field} for each of ${plan.size} records, language ${plan.language}`,
    );
  }

  private get boundName(): string {
    return Object.keys(this.list.mBindingInfos)[0];
  }

  async play(): Promise<Outcome> {
    const onError = (event: ErrorEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.thrown.push(String(event.error?.stack ?? event.message));
    };
    window.addEventListener("error", onError, true);
    try {
      await rest();
      for (const [index, deed] of this.plan.deeds.entries()) await this.do(deed, index);
      for (const act of clickHeading()) await this.act(act);
      return { fault: this.judge(), story: this.story };
    } catch (error) {
      return {
        fault: error instanceof Fault ? error.message : String((error as Error)?.stack ?? error),
        story: this.story,
      };
    } finally {
      this.root.destroy();
      this.world.destroy();
      await runTimers();
      this.box.remove();
      window.removeEventListener("error", onError, true);
    }
  }

  /** Adds a line, or a letter to the line of those before it. */
  private tell(words: string): void {
    const last = this.story.at(-1);
    if (last?.startsWith("types ") && words.startsWith("types ")) this.story.push(this.story.pop()! + words.slice(6));
    else this.story.push(words);
  }

  private async act(act: Act, isHasty = false): Promise<boolean> {
    const isDone = act.run() !== false;
    this.tell(isDone ? act.words : `cannot: ${act.words}`);
    if (!isHasty) await rest();
    return isDone;
  }

  private async do(deed: Deed, index: number): Promise<void> {
    const record = this.world.records[deed.record % this.world.records.length];
    if (!record) return;
    const { name } = record;
    const person = new Person(name, this.plan.language);
    const field = FIELDS[this.plan.field];
    const { value, acts } =
      deed.kind === "press"
        ? { value: undefined, acts: person.clickButton("Count") }
        : field.enter(person, index + 1, record.entry);
    if (deed.kind === "enter" && field.isText) acts.push(...this.leave(deed, person));
    const before = record.entry;

    let isThere = this.world.shows(name);
    for (const [position, act] of acts.entries()) {
      const changes = deed.changes.filter(({ after }) => after % acts.length === position);
      const isDone = await this.act(act, changes[0]?.isHasty);
      if (!isDone && position === 0) return;
      if (!isDone && isThere) throw new Fault(`${name} is there, but nobody can see: ${act.words}`);
      for (const change of changes) {
        const focused = owningControl(document.activeElement) as Control | undefined;
        this.story.push(
          `  meanwhile ${this.world.apply(change, this.root, focused)}${change.isHasty ? ", not yet rendered" : ""}`,
        );
        if (!change.isHasty) await rest();
        isThere &&= this.world.shows(name);
      }
      if (!isDone) break;
    }
    if (deed.kind === "press" && isThere) this.expectedPresses.push(name);
    else if (deed.kind === "press") this.expectedPresses.push(`perhaps ${name}`);
    else this.expected.set(record.id, isThere ? [value] : [before, ...beginningsOf(value)]);
  }

  private leave({ leaving }: Deed, person: Person): Act[] {
    if (leaving === "none") return [];
    if (leaving === "click") return clickHeading();
    return [person.key(leaving)];
  }

  private judge(): string | undefined {
    if (this.thrown.length > 0) return `Thrown: ${this.thrown[0]}`;
    for (const { id, name, entry } of this.world.records) {
      const allowed = this.expected.get(id);
      const initial = this.world.initialOf(id);
      if (!allowed && entry !== initial) return `${name} has "${entry}", which nobody entered there`;
      if (allowed && !allowed.includes(entry)) return `${name} has "${entry}" in place of "${allowed.join('" or "')}"`;
    }
    const presses = [...this.presses];
    for (const expected of this.expectedPresses) {
      const name = expected.replace("perhaps ", "");
      if (presses[0] === name) presses.shift();
      else if (name === expected) return `The press on ${name} has acted on ${presses[0] ?? "nothing"}`;
    }
    return presses[0] && `A press has acted on ${presses[0]}, which nobody pressed`;
  }
}

/** What may have been stored of an entry by the time its record went. */
const beginningsOf = (value: unknown) =>
  typeof value === "string" ? Array.from({ length: value.length + 1 }, (_, length) => value.slice(0, length)) : [value];

class Fault extends Error {}

export const play = (plan: Plan, containers: Record<string, Container>): Promise<Outcome> =>
  new Session(plan, containers[plan.container]).play();

/** Everything that is a little less than the plan. */
function* simpler(plan: Plan): Generator<Plan> {
  const replaceDeed = (index: number, ...deeds: Deed[]) => ({
    ...plan,
    deeds: plan.deeds.toSpliced(index, 1, ...deeds),
  });
  for (const [index, deed] of plan.deeds.entries()) {
    if (plan.deeds.length > 1) yield replaceDeed(index);
    for (const [position, change] of deed.changes.entries()) {
      yield replaceDeed(index, { ...deed, changes: deed.changes.toSpliced(position, 1) });
      for (const flag of ["copies", "isHasty"] as const) {
        if (change[flag])
          yield replaceDeed(index, { ...deed, changes: deed.changes.with(position, { ...change, [flag]: false }) });
      }
    }
    if (deed.leaving !== "Tab") yield replaceDeed(index, { ...deed, leaving: "Tab" });
  }
  if (plan.size > 2) yield { ...plan, size: plan.size - 1 };
  if (plan.language !== "en") yield { ...plan, language: "en" };
}

/** Returns the shortest plan found that still fails. */
export async function shorten(plan: Plan, containers: Record<string, Container>): Promise<Plan> {
  for (const candidate of simpler(plan)) {
    if ((await play(candidate, containers)).fault) return shorten(candidate, containers);
  }
  return plan;
}
