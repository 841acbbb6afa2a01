// One person's session at one screen: planned from a number, played, and judged by what the person sees and the data.

import type ManagedObject from "../../src/base/ManagedObject";
import type Control from "../../src/core/Control";
import { getCore } from "../../src/kit/core";
import { owningControl } from "../../src/kit/dom";
import JSONModel from "../../src/model/json/JSONModel";
import type ListBinding from "../../src/model/ListBinding";
import { runTimers } from "../sweeps/clock";
import type { Container } from "./containers";
import { FIELDS } from "./fields";
import { type Hands, quickHands } from "./hands";
import { make } from "./make";
import { type Act, Person } from "./person";
import type { Deed, Plan } from "./plan";
import { SURROUNDINGS } from "./surroundings";
import { type Change, COLOURS, disturbPage, Entries, type Entry, TREES } from "./world";

export interface Outcome {
  fault?: string;
  /** The session in words. */
  story: string[];
}

const HEADING = "Trees";

/** Lets the page do all that is due. */
async function rest(): Promise<void> {
  getCore().applyChanges();
  await runTimers();
}

class Fault extends Error {}

class Session {
  readonly story: string[] = [];
  private readonly thrown: string[] = [];
  /** By id, what each record that the person has worked on may hold. */
  private readonly entered = new Map<string, unknown[]>();
  /** The names of the records on which presses have acted. */
  private readonly pressed: string[] = [];
  private readonly expectedPresses: { name: string; isCertain: boolean }[] = [];
  private readonly field = FIELDS[this.plan.field];
  private readonly model = new JSONModel({ records: [], choices: [] });
  private readonly records = this.createEntries("/records", TREES, this.field.initial);
  private readonly choices = this.createEntries("/choices", COLOURS, () => null);
  private readonly root: Control;
  private readonly box = document.body.appendChild(document.createElement("div"));
  private readonly open?: () => void;

  constructor(
    private readonly plan: Plan,
    private readonly container: Container,
    private readonly hands: Hands,
  ) {
    const { language, size, surrounding } = plan;
    const configuration = getCore().getConfiguration();
    if (configuration.getLanguage() !== language) configuration.setLanguage(language);
    this.records.fill(size);
    this.choices.fill(5);

    const report = (control: Control) => this.pressed.push(String(control.getBindingContext()?.getProperty("name")));
    const press = (event: { getSource(): Control }) => report(event.getSource());
    const card = () => [
      make("m.Text", { text: "{name}" }),
      this.field.make(),
      make("m.Button", { text: "Count", press }),
    ];
    const bound = container.make({ card, records: { path: "/records" }, report });
    const { root, open } = SURROUNDINGS[surrounding]([make("m.Title", { text: HEADING }), bound]);
    this.root = root;
    this.open = open;
    root.setModel(this.model);
    root.placeAt(this.box);
    this.story.push(
      `${plan.container} in a ${surrounding}, ${size} records, each with a ${plan.field}, in "${language}"`,
    );
  }

  private createEntries(path: string, names: string[], initial: (position: number) => unknown): Entries {
    const hasBinding = (object: ManagedObject) =>
      Object.values(object.mBindingInfos).some((info) => info && "path" in info && info.path === path);
    const findBinding = () => {
      const owner = [this.root, ...this.root.findAggregatedObjects(true)].find(hasBinding);
      const name = Object.entries(owner?.mBindingInfos ?? {}).find(
        ([, info]) => info && "path" in info && info.path === path,
      )?.[0];
      return name ? owner?.getBinding<ListBinding>(name) : undefined;
    };
    return new Entries(this.model, path, names, initial, findBinding);
  }

  async play(): Promise<Outcome> {
    const errors = new AbortController();
    const onError = (event: ErrorEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.thrown.push(String(event.error?.stack ?? event.message));
    };
    window.addEventListener("error", onError, { capture: true, signal: errors.signal });
    try {
      await rest();
      this.open?.();
      await rest();
      for (const [index, deed] of this.plan.deeds.entries()) await this.do(deed, index + 1);
      for (const act of this.leaveByPress()) await this.act(act);
      return { fault: this.judge(), story: this.story };
    } catch (error) {
      return { fault: error instanceof Fault ? error.message : `Thrown: ${(error as Error).stack}`, story: this.story };
    } finally {
      this.root.destroy();
      this.model.destroy();
      await rest();
      this.box.remove();
      errors.abort();
    }
  }

  private leaveByPress(): Act[] {
    return new Person(HEADING, { device: "mouse", language: "", hands: this.hands }).pressText(HEADING);
  }

  /** Adds a line, or a letter to the line of those before it. */
  private tell(words: string): void {
    const last = this.story.at(-1);
    if (last?.startsWith("types ") && words.startsWith("types ")) this.story.push(this.story.pop()! + words.slice(6));
    else this.story.push(words);
  }

  private async act(act: Act, isHasty = false): Promise<boolean> {
    let isDone = (await act.run()) !== false;
    if (!isDone) {
      // The page may still be busy with what came before.
      await rest();
      isDone = (await act.run()) !== false;
    }
    this.tell(isDone ? act.words : `cannot: ${act.words}`);
    if (!isHasty) await rest();
    return isDone;
  }

  private async do(deed: Deed, count: number): Promise<void> {
    await rest();
    const record = this.records.all[deed.record % this.records.all.length];
    const choice = this.choices.all[deed.choice % this.choices.all.length];
    if (!record || !choice) return;
    const person = new Person(record.name, {
      device: deed.device,
      language: this.plan.language,
      hands: this.hands,
    });
    const present = record.entry;
    const { acts, value } = this.workOf(deed, person, { count, present, choice });

    const isThere = await this.carryOut(acts, deed, record, choice);
    if (isThere === undefined) return;
    if (deed.kind !== "enter") this.expectedPresses.push({ name: record.name, isCertain: isThere });
    else if (isThere) this.entered.set(record.id, [value]);
    else this.entered.set(record.id, [...(this.entered.get(record.id) ?? [present]), ...stepsTo(value, present)]);
  }

  private workOf(deed: Deed, person: Person, task: { count: number; present: unknown; choice: Entry }) {
    if (deed.kind === "press") return { value: undefined, acts: person.pressText("Count") };
    if (deed.kind === "pressRow") return { value: undefined, acts: this.container.press?.(person) ?? [] };
    const { acts, value } = this.field.enter(person, task);
    if (!this.field.isText || deed.leaving === "none") return { acts, value };
    return { value, acts: [...acts, ...(deed.leaving === "press" ? this.leaveByPress() : [person.key(deed.leaving)])] };
  }

  /**
   * Does one act after the other, while the deed's changes happen. Returns whether the record and the choice were there
   * all the time, or undefined if the person did not even begin.
   */
  private async carryOut(acts: Act[], deed: Deed, { name }: Entry, choice: Entry): Promise<boolean | undefined> {
    const needsChoice = deed.kind === "enter" && this.field.hasChoices;
    const isThere = () => this.records.shows(name) && (!needsChoice || this.choices.shows(choice.name));
    let wasThere = isThere();
    for (const [position, act] of acts.entries()) {
      const changes = deed.changes.filter(({ after }) => after % acts.length === position);
      const isDone = await this.act(act, changes[0]?.isHasty);
      if (!isDone && position === 0) return undefined;
      if (!isDone && wasThere) throw new Fault(`${name} is there, but this cannot be done: ${act.words}`);
      for (const change of changes) {
        this.tell(`  meanwhile ${this.apply(change)}${change.isHasty ? ", not yet rendered" : ""}`);
        if (!change.isHasty) await rest();
        wasThere &&= isThere();
      }
      if (!isDone) return false;
    }
    return acts.length > 0 ? wasThere : undefined;
  }

  private apply(change: Change): string {
    if (change.kind === "render" || change.kind === "resize")
      return disturbPage(change, this.root, owningControl(document.activeElement));
    if (change.isInChoices && this.field.hasChoices) return `in the choices, ${this.choices.apply(change)}`;
    return this.records.apply(change);
  }

  private judge(): string | undefined {
    if (this.thrown.length > 0) return `Thrown: ${this.thrown[0]}`;
    for (const { id, name, entry } of this.records.all) {
      const allowed = this.entered.get(id);
      const initial = this.records.initial(Number(id.slice(2)));
      if (!allowed && entry !== initial) return `${name} has "${entry}", which nobody entered there`;
      if (allowed && !allowed.includes(entry)) return `${name} has "${entry}" in place of "${allowed[0]}"`;
    }
    const pressed = [...this.pressed];
    for (const { name, isCertain } of this.expectedPresses) {
      if (pressed[0] === name) pressed.shift();
      else if (isCertain) return `The press on ${name} has acted on ${pressed[0] ?? "nothing"}`;
    }
    return pressed[0] && `A press has acted on ${pressed[0]}, which nobody pressed`;
  }
}

/** What may have been stored of an entry by the time its record went. */
function stepsTo(value: unknown, from: unknown): unknown[] {
  if (typeof value === "string") return Array.from({ length: value.length + 1 }, (_, length) => value.slice(0, length));
  if (typeof value !== "number" || typeof from !== "number") return [value];
  return [value, ...Array.from({ length: Math.abs(value - from) }, (_, step) => from + step * Math.sign(value - from))];
}

/** Plays a plan on a screen of its own. */
export const play = (plan: Plan, containers: Record<string, Container>, hands = quickHands): Promise<Outcome> =>
  new Session(plan, containers[plan.container], hands).play();
