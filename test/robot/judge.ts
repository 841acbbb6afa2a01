// Says what a session should have led to, by what the person has done.

import type { Work } from "./fields";
import type { Person } from "./person";
import type { Entries, Entry } from "./world";

/** What may have been stored of an entry by the time its record went. */
function stepsTo(value: unknown, from: unknown): unknown[] {
  if (typeof value === "string") return Array.from({ length: value.length + 1 }, (_, length) => value.slice(0, length));
  if (typeof value !== "number" || typeof from !== "number") return [value];
  const steps = Array.from({ length: Math.abs(value - from) }, (_, step) => from + step * Math.sign(value - from));
  return [value, ...steps, ...stepsTo(String(value), "").map(Number)];
}

interface Press {
  name: string;
  isCertain: boolean;
}

/** Whether what has been pressed explains all that was acted on. */
function explains([press, ...others]: Press[], [acted, ...rest]: string[]): boolean {
  if (!press) return acted === undefined;
  if (press.name === acted && explains(others, rest)) return true;
  return !press.isCertain && explains(others, acted === undefined ? [] : [acted, ...rest]);
}

/** The order of several choices says nothing. */
const inAnyOrder = (value: unknown) =>
  JSON.stringify(Array.isArray(value) ? value.map(String).toSorted((one, other) => one.localeCompare(other)) : value);
const isEqual = (one: unknown, other: unknown) => inAnyOrder(one) === inAnyOrder(other);

export class Judge {
  readonly thrown: string[] = [];
  /** The names of the records on which presses have acted. */
  readonly pressed: string[] = [];
  /** The names of the records whose fields have reported a change. */
  readonly reported: string[] = [];
  private readonly presses: Press[] = [];
  /** By name, how often that has to be. */
  private readonly reports = new Map<string, { least: number; most: number }>();
  /** By id, what each record that the person has worked on may hold. */
  private readonly entered = new Map<string, unknown[]>();
  /** What somebody else has entered. */
  private readonly rivals: { id: string; value: unknown; isOverruled: boolean }[] = [];
  /** Whether each record is ticked, as far as that is certain. */
  private readonly ticks = new Map<string, { person: Person; isTicked?: boolean }>();
  /** Texts that no record can hold, and which therefore stay in their fields. */
  private readonly refused = new Map<string, { person: Person; text: string }>();

  /** The last entry, if the person has not left its field, and what its record held before. */
  private open?: { entry: Entry; before: unknown };

  constructor(
    private readonly records: Entries,
    /** Whether the field reports each entry by one "change". */
    private readonly isReporting: boolean,
  ) {}

  /** Notes a press that is done. It is certain to count if its record was there all the time. */
  expectPress(name: string, isCertain: boolean): void {
    this.open = undefined;
    this.presses.push({ name, isCertain });
  }

  expectTick(person: Person, isCertain: boolean): void {
    this.open = undefined;
    const { isTicked } = this.ticks.get(person.name) ?? { isTicked: false };
    this.ticks.set(person.name, { person, isTicked: isCertain && isTicked !== undefined ? !isTicked : undefined });
  }

  expectEntry(
    person: Person,
    entry: Entry,
    before: unknown,
    { value, refused, isOpen }: Work,
    isCertain: boolean,
  ): void {
    const { id, name } = entry;
    this.open = isOpen ? { entry, before } : undefined;
    const { least, most } = this.reports.get(name) ?? { least: 0, most: 0 };
    const isAlone = !this.rivals.some((rival) => rival.id === id);
    const isReported = isCertain && isAlone && !refused && !isOpen && !isEqual(value, before);
    this.reports.set(name, { least: least + Number(isReported), most: most + 1 });
    const allowed = this.entered.get(id) ?? [before];
    this.entered.set(id, isCertain ? [value] : [...allowed, ...stepsTo(value, before)]);
    if (refused && isCertain) this.refused.set(name, { person, text: refused });
    else this.refused.delete(name);
  }

  /** Forgets the texts that were refused in a form which shows another record now. */
  forgetRefused(present: string): void {
    for (const name of this.refused.keys()) if (name !== present) this.refused.delete(name);
  }

  /** Notes what somebody else has entered. The person overrules it by an entry that is stored later. */
  expectRival(id: string, value: unknown, isOverruled: boolean): void {
    this.rivals.push({ id, value, isOverruled });
  }

  /** Lists what a record may hold. */
  private allowedIn({ id }: Entry): unknown[] {
    const entered = this.entered.get(id) ?? [this.records.initial(Number(id.slice(2)))];
    const isCertain = this.entered.has(id) && entered.length === 1;
    const rivals = this.rivals.filter((rival) => rival.id === id && !(isCertain && rival.isOverruled));
    return [...entered, ...rivals.map(({ value }) => value)];
  }

  /** Forgets the ticks, which belong to the model in which they were made. */
  forgetTicks(): void {
    for (const tick of this.ticks.values()) tick.isTicked = undefined;
  }

  /** Forgets what a record that has left the screen need not keep. */
  forgetAbsent(): void {
    if (this.open && !this.records.shows(this.open.entry.name))
      this.entered.get(this.open.entry.id)?.push(this.open.before);
    for (const [name, report] of this.reports) if (!this.records.shows(name)) report.least = 0;
    for (const [name, tick] of this.ticks) if (!this.records.shows(name)) tick.isTicked = undefined;
    for (const name of this.refused.keys()) if (!this.records.shows(name)) this.refused.delete(name);
  }

  findFault(): string | undefined {
    if (this.thrown.length > 0) return `Thrown: ${this.thrown[0]}`;
    return this.findWrongData() ?? this.findWrongPress() ?? this.findWrongReport() ?? this.findWrongLook();
  }

  private findWrongData(): string | undefined {
    for (const record of this.records.all) {
      const { id, name, entry } = record;
      const allowed = this.allowedIn(record);
      if (allowed.some((value) => isEqual(value, entry))) continue;
      const held = JSON.stringify(entry);
      if (!this.entered.has(id)) return `${name} has ${held}, which nobody entered there`;
      return `${name} has ${held} in place of ${JSON.stringify(allowed[0])}`;
    }
    return undefined;
  }

  private findWrongPress(): string | undefined {
    if (explains(this.presses, this.pressed)) return undefined;
    const pressed = [...this.pressed];
    for (const { name, isCertain } of this.presses) {
      if (pressed[0] === name) pressed.shift();
      else if (isCertain) return `The press on ${name} has acted on ${pressed[0] ?? "nothing"}`;
    }
    return pressed[0] && `A press has acted on ${pressed[0]}, which nobody pressed`;
  }

  private findWrongReport(): string | undefined {
    if (!this.isReporting) return undefined;
    for (const name of new Set([...this.reports.keys(), ...this.reported])) {
      const { least, most } = this.reports.get(name) ?? { least: 0, most: 0 };
      const count = this.reported.filter((reported) => reported === name).length;
      if (count < least || count > most)
        return `"change" of ${name} was reported ${count} times, not ${least} to ${most}`;
    }
    return undefined;
  }

  private findWrongLook(): string | undefined {
    for (const [name, { person, isTicked }] of this.ticks) {
      const look = person.row()?.querySelector("[role=checkbox]")?.ariaChecked;
      if (look && isTicked !== undefined && look !== String(isTicked)) return `The tick of ${name} is ${look}`;
    }
    for (const [name, { person, text }] of this.refused) {
      const field = person.findField("input") as HTMLInputElement | undefined;
      if (field && field.value !== text) return `The field of ${name} has lost its "${text}"`;
    }
    return undefined;
  }
}
