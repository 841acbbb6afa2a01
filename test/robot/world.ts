// The data under a person's hands, which changes while the person works.

import type ManagedObject from "../../src/base/ManagedObject";
import { toModelName } from "../../src/base/managed/modelNames";
import type Control from "../../src/core/Control";
import type Context from "../../src/model/Context";
import Filter from "../../src/model/Filter";
import type ListBinding from "../../src/model/ListBinding";
import type Model from "../../src/model/Model";
import Sorter from "../../src/model/Sorter";

/** A record, or one of the choices that a field offers. */
export interface Entry {
  id: string;
  name: string;
  note: string;
  /** What the person's field is bound to. */
  entry?: unknown;
}

export const CHANGES = [
  "copy",
  "insert",
  "remove",
  "edit",
  "sort",
  "shorten",
  "extend",
  "filter",
  "render",
  "resize",
  "refresh",
  "model",
] as const;

/** Besides, the list is arranged otherwise, and somebody else enters a value in the very record. */
export const CROWDED_CHANGES = [...CHANGES, "arrange", "rival"] as const;

/** What happens in the middle of a person's work. */
export interface Change {
  kind: (typeof CROWDED_CHANGES)[number];
  /** Which entry or ancestor it concerns. */
  at: number;
  /** All entries arrive as fresh copies, as from a service. */
  copies: boolean;
  /** It concerns the choices of the fields, if those are bound. */
  isInChoices: boolean;
  /** The person goes on before the page has been rendered. */
  isHasty: boolean;
}

export const TREES =
  "Ash Birch Cedar Dogwood Elm Fir Ginkgo Hazel Ivy Juniper Katsura Larch Maple Nutmeg Oak Pine Quince Rowan".split(
    " ",
  );
export const COLOURS = "Amber Blue Coral Denim Emerald Fawn Green Henna Indigo Jade Khaki Lilac Mauve Navy".split(" ");

/** Where a list of entries is kept. */
export interface Store {
  read(): Entry[];
  write(entries: Entry[]): void;
}

/** A list in the data. */
export class Entries {
  private count = 0;
  private isAscending = true;
  private hidden?: string;

  constructor(
    private readonly store: Store,
    private readonly names: string[],
    readonly initial: (position: number) => unknown,
    private readonly findBindings: () => ListBinding[],
  ) {}

  get all(): Entry[] {
    return this.store.read();
  }

  set all(entries: Entry[]) {
    this.store.write(entries);
  }

  fill(size: number): void {
    this.all = Array.from({ length: size }, () => this.grow());
  }

  /** Whether an entry is in the data and passes the filter. */
  shows(name: string): boolean {
    return name !== this.hidden && this.all.some((entry) => entry.name === name);
  }

  private grow(): Entry {
    const count = this.count++;
    const round = Math.floor(count / this.names.length);
    const name = this.names[count % this.names.length] + (round > 0 ? ` ${round + 1}` : "");
    return { id: `id${count}`, name, note: `note ${count}`, entry: this.initial(count) };
  }

  /** Returns what has happened, in words. */
  apply({ kind, at, copies }: Change): string {
    const entries = copies || kind === "copy" ? structuredClone(this.all) : [...this.all];
    const position = at % Math.max(entries.length, 1);
    const entry = entries.at(position);
    const name = entry?.name ?? "the end";
    const words = () => {
      switch (kind) {
        case "insert": {
          const added = this.grow();
          entries.splice(position, 0, added);
          return `${added.name} is inserted before ${name}`;
        }
        case "remove":
          entries.splice(position, 1);
          return `${name} is removed`;
        case "sort":
          this.isAscending = !this.isAscending;
          entries.sort((one, other) => (one.name < other.name === this.isAscending ? -1 : 1));
          return `the order is by name, ${this.isAscending ? "ascending" : "descending"}`;
        case "shorten":
          return `${entries.splice(Math.ceil(entries.length / 2)).length} entries at the end are removed`;
        case "extend":
          entries.push(this.grow(), this.grow(), this.grow());
          return "three entries are added at the end";
        default:
          if (entry && kind === "edit") entry.note = `note ${this.count++}`;
          return kind === "edit" ? `the note of ${name} changes` : "nothing changes";
      }
    };
    if (kind === "filter") return this.filter(name);
    if (kind === "arrange") return this.arrange(at);
    const story = words();
    this.all = entries;
    return story + (copies || kind === "copy" ? ", and all entries are fresh copies" : "");
  }

  /** Has somebody else enter a value in a record. */
  enter(id: string, value: unknown, copies: boolean): void {
    const entries = copies ? structuredClone(this.all) : [...this.all];
    for (const entry of entries) if (entry.id === id) entry.entry = value;
    this.all = entries;
  }

  /** A new model's lists have neither the order nor the filter that those of the old one had been given. */
  forgetFilter(): void {
    this.hidden = undefined;
  }

  private arrange(at: number): string {
    const isGrouped = at % 2 === 0;
    const group = (context: Context) => String(context.getProperty("name")).length;
    const sorter = at % 5 === 0 ? undefined : new Sorter("name", at % 3 === 0, isGrouped && group);
    for (const binding of this.findBindings()) binding.sort(sorter);
    return `the list is sorted anew${isGrouped ? " and grouped" : ""}`;
  }

  private filter(name: string): string {
    this.hidden = this.hidden ? undefined : name;
    const filters = this.hidden ? [new Filter("name", "NE", this.hidden)] : [];
    for (const binding of this.findBindings()) binding.filter(filters);
    return this.hidden ? `${this.hidden} is filtered out` : "the filter is removed";
  }
}

/** Gives everything that has one model another in its place. */
export function replaceModel(root: ManagedObject, old: Model, model: Model): void {
  for (const object of [root, ...root.findAggregatedObjects(true)]) {
    for (const [key, own] of Object.entries(object.oModels)) if (own === old) object.setModel(model, toModelName(key));
  }
}

/** Renders one of the controls from the given one up to the root, or changes the page's width. */
export function disturbPage({ kind, at }: Change, root: Control, from: ManagedObject | null | undefined): string {
  if (kind === "resize") {
    const width = `${[300, 500, 900][at % 3]}px`;
    const box = root.getDomRef()?.parentElement;
    if (box) box.style.width = width;
    return `the page is ${width} wide`;
  }
  const line: Control[] = [root];
  for (let link = from; link && link !== root; link = link.getParent()) {
    if ("placeAt" in link) line.push(link as Control);
  }
  const rendered = line[at % line.length];
  rendered.invalidate();
  return `${rendered.getMetadata().getName()} is rendered`;
}
