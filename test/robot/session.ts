// One person's session at one screen: planned from a number, played, and judged by what the person sees and the data.

import { isA } from "../../src/base/classes";
import type Control from "../../src/core/Control";
import { getCore } from "../../src/kit/core";
import Device from "../../src/kit/Device";
import { owningControl } from "../../src/kit/dom";
import type ListBinding from "../../src/model/ListBinding";
import { runTimers, settle } from "../sweeps/clock";
import type { Container } from "./containers";
import type { Field, Task, Work } from "./fields";
import { type Hands, quickHands } from "./hands";
import { Judge } from "./judge";
import { make } from "./make";
import { type Act, Person } from "./person";
import type { Deed, Plan } from "./plan";
import type { Source } from "./sources";
import { behindButton, SURROUNDINGS } from "./surroundings";
import { type Change, COLOURS, disturbPage, Entries, type Entry, replaceModel, TREES } from "./world";

export interface Outcome {
  fault?: string;
  /** The session in words. */
  story: string[];
}

const HEADING = "Trees";
const MOST_ANSWERS = 100;

/** What the sessions of a group have in common. */
export interface Group {
  containers: Record<string, Container>;
  /** The fields that its records may have. */
  fields: Record<string, Field>;
  /** What may happen meanwhile, by default whatever does not concern the entries themselves. */
  changes?: readonly Change["kind"][];
  /** How much may happen during one deed. */
  mostChanges?: number;
  /** Makes a source, which may leave some things to chance. */
  source(seed: string): Source;
}

class Fault extends Error {}

class Session {
  readonly story: string[] = [];
  private readonly records = this.createEntries("/records", TREES, this.field.initial);
  private readonly judge = new Judge(this.records, !!this.field.isReporting);
  private readonly choices = this.createEntries("/choices", COLOURS, () => null);
  private readonly root: Control;
  private readonly box = document.body.appendChild(document.createElement("div"));
  private readonly open?: () => void;

  constructor(
    private readonly plan: Plan,
    private readonly container: Container,
    private readonly field: Field,
    private readonly hands: Hands,
    private readonly source: Source,
  ) {
    const { language, size, surrounding } = plan;
    const configuration = getCore().getConfiguration();
    if (configuration.getLanguage() !== language) configuration.setLanguage(language);
    this.records.fill(size);
    this.choices.fill(5);

    const nameOf = (control: Control) => String(control.getBindingContext(container.model)?.getProperty("name"));
    const report = (control: Control) => this.judge.pressed.push(nameOf(control));
    const press = (event: { getSource(): Control }) => report(event.getSource());
    const change = (event: { getSource(): Control }) => this.judge.reported.push(nameOf(event.getSource()));
    const makeField = () => {
      const control = this.field.make();
      return control.getMetadata().hasEvent("change") ? control.attachEvent("change", change) : control;
    };
    const card = () => [make("m.Text", { text: "{name}" }), makeField(), make("m.Button", { text: "Count", press })];
    const bound = container.make({ card, records: { path: "/records" }, report, model: source.model });
    const { root, open } = container.isPopup
      ? behindButton(bound)
      : SURROUNDINGS[surrounding]([make("m.Title", { text: HEADING }), bound]);
    this.root = root;
    // On this clock, a list whose read takes long would be covered for most of the session.
    for (const each of source.calm ? root.findAggregatedObjects(true) : []) {
      if (isA(each, "qel.m.ListBase")) each.setEnableBusyIndicator(false);
    }
    this.open = open;
    root.setModel(source.model);
    root.placeAt(this.box);
    this.story.push(
      `${plan.container} in a ${surrounding}, ${size} records, each with a ${plan.field}, in "${language}"`,
    );
  }

  private createEntries(path: string, names: string[], initial: (position: number) => unknown): Entries {
    // Each row's field has a binding of its own for its choices.
    const findBindings = () =>
      [this.root, ...this.root.findAggregatedObjects(true)].flatMap((object) =>
        Object.entries(object.mBindingInfos).flatMap(([name, info]) => {
          const binding = info && "path" in info && info.path === path && object.getBinding<ListBinding>(name);
          return binding || [];
        }),
      );
    return new Entries(this.source.open(path), names, initial, findBindings);
  }

  async play(): Promise<Outcome> {
    const errors = new AbortController();
    const onError = (event: ErrorEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.judge.thrown.push(String(event.error?.stack ?? event.message));
    };
    window.addEventListener("error", onError, { capture: true, signal: errors.signal });
    try {
      await this.rest();
      this.open?.();
      await this.rest();
      for (const [index, deed] of this.plan.deeds.entries()) await this.do(deed, index + 1);
      for (const act of this.leaveByPress()) await this.act(act);
      await this.catchUp();
      return { fault: this.judge.findFault(), story: this.story };
    } catch (error) {
      return { fault: error instanceof Fault ? error.message : `Thrown: ${(error as Error).stack}`, story: this.story };
    } finally {
      this.root.destroy();
      this.source.close();
      await this.rest();
      this.box.remove();
      errors.abort();
    }
  }

  /** Lets the page do all that is due. */
  private async rest(): Promise<void> {
    let answers = 0;
    do {
      if (answers++ > MOST_ANSWERS) throw new Fault("The page goes on asking the service");
      getCore().applyChanges();
      await runTimers();
    } while (this.source.answer());
  }

  /** Lets the page save and show all that there is. What was refused along with something else takes a second try. */
  private async catchUp(): Promise<void> {
    await this.rest();
    for (let attempt = 0; this.source.calm && attempt < 2; attempt++) {
      const hasEdits = this.source.calm();
      await this.rest();
      if (!hasEdits) return;
    }
  }

  /** A phone has neither a mouse nor a key that moves the focus. */
  private deviceFor(device: Deed["device"]): Deed["device"] {
    return Device.system.phone ? "finger" : device;
  }

  /** Leaves a field by a press on the heading, or by a key if the field's own list lies over that. */
  private leaveByPress(): Act[] {
    const person = new Person(HEADING, { device: this.deviceFor("mouse"), language: "", hands: this.hands });
    const [down, up] = person.pressAlone(HEADING);
    const run = async () =>
      (await down.run()) !== false || (person.isUnderList(HEADING) && (await person.key("Tab").run()) !== false);
    return [{ ...down, run }, up];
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
      // The page may still be busy with what came before, such as a new width, of which it hears when it is painted.
      await settle();
      await this.rest();
      isDone = (await act.run()) !== false;
    }
    this.tell(isDone ? act.words : `cannot: ${act.words}`);
    if (!isHasty) await this.rest();
    return isDone;
  }

  private async do(planned: Deed, count: number): Promise<void> {
    await this.catchUp();
    const deed = { ...planned, kind: this.container.only ?? planned.kind };
    const record = this.records.all[deed.record % this.records.all.length];
    const choice = this.choices.all[deed.choice % this.choices.all.length];
    if (!record || !choice) return;
    const person = new Person(record.name, {
      device: this.deviceFor(deed.device),
      language: this.plan.language,
      hands: this.hands,
    });
    const present = record.entry;
    const work = this.workOf(deed, person, { count, present, choice });
    const reaching = (work.acts.length > 0 && this.container.reach?.(person)) || [];
    for (const act of reaching) if (!(await this.act(act))) return;
    if (reaching.length > 0) {
      await this.catchUp();
      // What the page shows may still move when that is painted, and nobody aims before.
      await settle();
    }
    if (this.container.isSingle) this.judge.forgetRefused(record.name);

    const isCertain = await this.carryOut(work.acts, deed, person, choice);
    if (isCertain === undefined) return;
    if (deed.kind === "tick") this.judge.expectTick(person, isCertain);
    else if (deed.kind === "enter") this.judge.expectEntry(person, record, present, work, isCertain);
    else this.judge.expectPress(record.name, isCertain);
  }

  private workOf(deed: Deed, person: Person, task: Task): Work {
    if (deed.kind === "tick") return { value: undefined, acts: this.container.tick?.(person) ?? [] };
    if (deed.kind === "press") return { value: undefined, acts: person.pressText("Count") };
    if (deed.kind === "pressRow") return { value: undefined, acts: this.container.press?.(person) ?? [] };
    const work = this.field.enter(person, task);
    const { acts } = work;
    if (!this.field.isText) return work;
    const leaving = deed.leaving === "Enter" && this.field.choosesByEnter ? "Tab" : deed.leaving;
    if (leaving === "none") return { ...work, isOpen: true };
    return { ...work, acts: [...acts, ...(leaving === "press" ? this.leaveByPress() : [person.key(leaving)])] };
  }

  /**
   * Does one act after the other, while the deed's changes happen. Returns whether the record and the choice were there
   * all the time, or undefined if the person did not even begin.
   */
  private async carryOut(acts: Act[], deed: Deed, person: Person, choice: Entry): Promise<boolean | undefined> {
    const needsChoice = deed.kind === "enter" && this.field.hasChoices;
    const mayLeavePage = this.container.isPaged && deed.device === "keys" && ["pressRow", "tick"].includes(deed.kind);
    const isThere = () =>
      this.records.shows(person.name) &&
      (!needsChoice || this.choices.shows(choice.name)) &&
      (!mayLeavePage || person.row() !== undefined);
    let wasThere = isThere();
    let hasMoved = false;
    for (const [position, act] of acts.entries()) {
      const changes = deed.changes.filter(({ after }) => after % acts.length === position);
      // Keys would lead to another choice.
      const isHopeless = deed.device === "keys" && needsChoice && !this.choices.shows(choice.name);
      const isDone = !isHopeless && (await this.act(act, changes[0]?.isHasty));
      if (!isDone && position === 0) return undefined;
      // What has opened at a field closes when that moves far away, and has to be opened again.
      if (!isDone && hasMoved) {
        const isCertain = await this.carryOut(acts, { ...deed, changes: [] }, person, choice);
        return isCertain === true && wasThere;
      }
      if (!isDone && wasThere) throw new Fault(`${person.name} is there, but this cannot be done: ${act.words}`);
      for (const change of changes) {
        // A suggestion is stored as soon as it is chosen, and not when the person leaves the field.
        const isDecided = position < acts.length - 2 && !(this.field.isText && this.field.hasChoices);
        this.tell(
          `  meanwhile ${this.apply(change, person.name, isDecided)}${change.isHasty ? ", not yet rendered" : ""}`,
        );
        if (!change.isHasty) await this.rest();
        this.judge.forgetAbsent();
        const isUndone =
          (deed.kind === "pressRow" && this.container.isSwiped) ||
          (change.kind === "model" && (deed.kind === "tick" || this.container.isSelected));
        wasThere &&= isThere() && !isUndone;
        hasMoved ||= change.kind === "resize";
      }
      if (!isDone) {
        // A list that is seen to offer too little is closed again.
        await this.rest();
        for (const step of this.leaveByPress()) await this.act(step);
        return false;
      }
    }
    // A list whose choice went between press and release is still open.
    if (needsChoice && !wasThere) for (const step of this.leaveByPress()) await this.act(step);
    return acts.length > 0 ? wasThere : undefined;
  }

  private apply(change: Change, name: string, isOverruled: boolean): string {
    if (change.kind === "rival") {
      const value = this.field.initial(60 + change.at);
      const id = this.records.all.find((entry) => entry.name === name)?.id;
      if (!id || typeof value !== "string" || this.field.isStepwise) return "nothing happens";
      this.records.enter(id, value, change.copies);
      this.judge.expectRival(id, value, isOverruled);
      return `somebody else enters ${value} for ${name}`;
    }
    if (change.kind === "render" || change.kind === "resize")
      return disturbPage(change, this.root, owningControl(document.activeElement));
    if (change.kind === "refresh") {
      this.source.model.refresh(true);
      return "all bindings are refreshed";
    }
    if (change.kind === "model") return this.replaceModel(change);
    if (change.isInChoices && this.field.hasChoices) return `in the choices, ${this.choices.apply(change)}`;
    return this.records.apply(change);
  }

  /** The data comes in a new model, as it was or with a change. */
  private replaceModel(change: Change): string {
    const { model, renew } = this.source;
    if (!renew) return "nothing happens";
    renew();
    const kind = (["copy", "insert", "remove", "sort", "extend"] as const)[change.at % 5];
    const words = this.records.apply({ ...change, kind });
    for (const entries of [this.records, this.choices]) entries.forgetFilter();
    this.judge.forgetTicks();
    replaceModel(this.root, model, this.source.model);
    return `there is a new model, in which ${words}`;
  }
}

/** Plays a plan on a screen of its own. */
export const play = (plan: Plan, { containers, fields, source }: Group, hands = quickHands): Promise<Outcome> =>
  new Session(plan, containers[plan.container], fields[plan.field], hands, source(plan.name)).play();
