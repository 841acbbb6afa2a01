// The data under a person's hands, which changes while the person works.

import type ManagedObject from "../../src/base/ManagedObject";
import type Control from "../../src/core/Control";
import type ListBinding from "../../src/model/ListBinding";
import Filter from "../../src/model/Filter";
import JSONModel from "../../src/model/json/JSONModel";
import { getCore } from "../../src/kit/core";

export interface Tree {
  id: string;
  name: string;
  entry: unknown;
  note: string;
}

const NAMES = "Ash Birch Cedar Dogwood Elm Fir Ginkgo Hazel Ivy Juniper Katsura Larch Maple Nutmeg Oak Pine".split(" ");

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
] as const;

/** What happens in the middle of a person's work. */
export interface Change {
  kind: (typeof CHANGES)[number];
  /** Which record or ancestor it concerns. */
  at: number;
  /** All records arrive as fresh copies, as from a service. */
  copies: boolean;
  /** The person goes on before the page has been rendered. */
  isHasty: boolean;
}

export class World {
  readonly model: JSONModel;
  private count = 0;
  private isAscending = true;
  private hidden: string | undefined;

  constructor(
    size: number,
    private readonly initial: (position: number) => unknown,
    private readonly findBinding: () => ListBinding | undefined,
  ) {
    this.model = new JSONModel({ records: Array.from({ length: size }, () => this.grow()) });
  }

  get records(): Tree[] {
    return this.model.getProperty("/records") as Tree[];
  }

  /** Whether a record is in the data and passes the filter. */
  shows(name: string): boolean {
    return name !== this.hidden && this.records.some((record) => record.name === name);
  }

  initialOf(id: string): unknown {
    return this.initial(Number(id.slice(1)));
  }

  private grow(): Tree {
    const count = this.count++;
    const name = NAMES[count % NAMES.length] + (count < NAMES.length ? "" : ` ${Math.floor(count / NAMES.length)}`);
    return { id: `t${count}`, name, entry: this.initial(count), note: `note ${count}` };
  }

  /** Returns what has happened, in words. */
  apply({ kind, at, copies }: Change, root: Control, focused: Control | undefined): string {
    const records = copies ? structuredClone(this.records) : [...this.records];
    const position = at % Math.max(records.length, 1);
    const before = records[position]?.name ?? "the end";
    const store = (words: string) => {
      this.model.setProperty("/records", records);
      return words + (copies ? ", and all records are fresh copies" : "");
    };
    switch (kind) {
      case "copy":
        this.model.setProperty("/records", structuredClone(records));
        return "all records are replaced by equal copies";
      case "insert": {
        const tree = this.grow();
        records.splice(position, 0, tree);
        return store(`${tree.name} is inserted before ${before}`);
      }
      case "remove":
        records.splice(position, 1);
        return store(`${before} is removed`);
      case "edit":
        if (!records[position]) return "nothing";
        if (!copies) this.model.setProperty(`/records/${position}/note`, `note ${this.count++}`);
        else records[position].note = `note ${this.count++}`;
        return copies ? store(`the note of ${before} changes`) : `the note of ${before} changes`;
      case "sort":
        this.isAscending = !this.isAscending;
        records.sort((a, b) => (a.name < b.name === this.isAscending ? -1 : 1));
        return store(`the records are sorted by name, ${this.isAscending ? "ascending" : "descending"}`);
      case "shorten":
        records.length = Math.ceil(records.length / 2);
        return store(`the records from ${this.records[records.length]?.name ?? "the end"} on are removed`);
      case "extend":
        records.push(this.grow(), this.grow(), this.grow());
        return store("three records are added at the end");
      case "filter":
        this.hidden = this.hidden ? undefined : before;
        this.findBinding()?.filter(this.hidden ? [new Filter("name", "NE", this.hidden)] : []);
        return this.hidden ? `${this.hidden} is filtered out` : "the filter is removed";
      case "render": {
        const line: Control[] = [root];
        for (let link: ManagedObject | null | undefined = focused; link && link !== root; link = link.getParent()) {
          if ("placeAt" in link) line.push(link as Control);
        }
        const rendered = line[at % line.length];
        rendered.invalidate();
        return `${rendered.getMetadata().getName()} is rendered`;
      }
      case "resize": {
        const box = root.getDomRef()?.parentElement;
        const width = `${[300, 500, 900][at % 3]}px`;
        if (box) box.style.width = width;
        return `the page is ${width} wide`;
      }
    }
  }

  destroy(): void {
    this.model.destroy();
    getCore().applyChanges();
  }
}
