import fc from "fast-check";
import { expect, test, vi } from "vitest";
import Input from "../../src/m/input/Input";
import StandardListItem from "../../src/m/list/items/StandardListItem";
import List from "../../src/m/list/List";
import VBox from "../../src/m/flexBox/VBox";
import type Context from "../../src/model/Context";
import type { ServiceModel } from "../../src/model/odata/serviceModel";
import { HeldService, type Verdict } from "./heldService";
import { logged } from "./stage";

export interface Callbacks {
  success(): void;
  error(): void;
}

/** A two-way model of either generation, with the calls in which the two differ. None of them may wait for its answer. */
export interface Client {
  model: ServiceModel & { resetChanges(): void; hasPendingChanges(): boolean };
  /** Sends a MERGE. */
  update(path: string, values: Record<string, string>, callbacks: Callbacks): void;
  remove(path: string, callbacks: Callbacks): void;
  createEntry(path: string): Context;
  submitChanges(): void;
  /** Edits leave without a submit. One that is refused is never sent again, so the service refuses none. */
  savesAtOnce?: boolean;
  /** `update` and `remove` wait for a submit. */
  defersCalls?: boolean;
}

type Connect = (url: string, useBatch: boolean) => Client;

const PROPERTIES = ["Name", "SupplierID"] as const;
const PRODUCTS = 5;
const PAGE = 3;

/** How often each action is drawn. */
const WEIGHTS = {
  type: 6,
  submit: 6,
  answer: 8,
  update: 3,
  open: 2,
  remove: 1,
  create: 1,
  refresh: 1,
  reset: 1,
  grow: 1,
};

const scenarios = fc.record({
  isSlow: fc.boolean(),
  verdicts: fc.oneof(
    fc.constant([]),
    fc.array(fc.constantFrom<Verdict>("accept", "refuse", "unavailable"), { maxLength: 5 }),
  ),
  steps: fc.array(
    fc.record({
      action: fc.oneof(
        ...Object.entries(WEIGHTS).map(([name, weight]) => ({
          weight,
          arbitrary: fc.constant(name as keyof typeof WEIGHTS),
        })),
      ),
      /** Which entity, or which of the waiting answers. */
      choice: fc.nat(6),
      property: fc.constantFrom(...PROPERTIES),
      /** Whether the next step comes in a later task. */
      pauses: fc.boolean(),
    }),
    { maxLength: 30, size: "max" },
  ),
  /** The order of the answers that are still due at the end. */
  lastAnswers: fc.array(fc.nat(4), { maxLength: 6 }),
});

type Scenario = typeof scenarios extends fc.Arbitrary<infer Value> ? Value : never;
type Step = Scenario["steps"][number];

/** A value that the user has given to a property. "perhaps" is one that was reset after a save which may have failed. */
interface Word {
  property: string;
  value: string;
  state: "typed" | "submitted" | "updated" | "perhaps" | "void";
}

/** A product as the user knows it. The context of a created one moves to the key that the service gives it. */
interface Product {
  context: Context;
  words: Word[];
  isRemoved?: boolean;
}

/** One user at a form and a growing list, who keeps track of what the service ought to hold. */
class Run {
  private readonly fields = PROPERTIES.map((name) => new Input({ value: `{${name}}` }));
  private readonly form = new VBox({ items: this.fields });
  private readonly list = new List({
    growing: true,
    growingThreshold: PAGE,
    items: { path: "/Products", template: new StandardListItem({ title: "{Name}", description: "{SupplierID}" }) },
  });
  private readonly service: HeldService;
  private readonly client: Client;
  private readonly products: Product[];
  private readonly hasRefusals: boolean;
  /** For each `update` and `remove`: how to tell its request, and what its caller has heard. */
  private readonly calls: { mark: string; heard: string[] }[] = [];
  private opened: Product;
  private wordCount = 0;

  constructor(service: HeldService, client: Client) {
    this.service = service;
    this.client = client;
    if (client.savesAtOnce) service.verdicts = [];
    this.hasRefusals = service.verdicts.some((verdict) => verdict !== "accept");
    this.products = service.rows.map(({ ID }) => ({ context: client.model.getContext(`/Products(${ID})`), words: [] }));
    this.opened = this.products[0];
    this.list.setModel(client.model);
    this.form.setModel(client.model).bindElement("/Products(1)");
  }

  async play({ steps, lastAnswers }: Scenario): Promise<void> {
    await this.settle();
    for (const step of steps) {
      if (step.action === "answer") await runMicrotasks();
      else this.service.trace.push(step.action);
      this[step.action](step);
      // The second generation collects what is to be submitted only after the caller has returned.
      if (step.action === "submit") await runMicrotasks();
      if (step.pauses || step.action === "answer") await pause();
    }
    if (this.client.defersCalls) this.submit();
    await this.settle(lastAnswers);
    if (!this.hasRefusals) this.checkService();
    this.checkControls();

    this.service.verdicts = [];
    this.submit();
    await this.settle();
    expect(this.client.model.hasPendingChanges(), "pending changes").toBe(false);
    this.checkService();
    this.checkRequests();
    for (let shown = 0; shown < this.service.rows.length; shown += PAGE) {
      this.checkControls();
      this.grow();
      await this.settle();
    }
    expect(this.list.getItems(), "rows of the grown list").toHaveLength(this.service.rows.length);
  }

  destroy(): void {
    for (const object of [this.form, this.list, this.client.model]) object.destroy();
  }

  answer({ choice }: Step): void {
    this.service.answer(choice);
  }

  /** Types into a field, unless the form is still loading or its product is being removed. */
  type({ property }: Pick<Step, "property">): void {
    const context = this.form.getBindingContext();
    if (context?.getPath() !== this.opened.context.getPath() || !context.getObject() || this.opened.isRemoved) return;
    const word = this.say(this.opened, property, this.client.savesAtOnce ? "submitted" : "typed");
    this.fields[PROPERTIES.indexOf(property)].setValue(word.value);
  }

  submit(): void {
    for (const word of this.words) if (word.state === "typed") word.state = "submitted";
    this.client.submitChanges();
  }

  /** Leaves a new product alone, whose fate at a reset differs between the generations. */
  reset(): void {
    if (this.products.some(isNew)) return;
    for (const word of this.words) {
      if (word.state === "typed") word.state = "void";
      if (word.state === "submitted" && (this.hasRefusals || this.client.savesAtOnce)) word.state = "perhaps";
    }
    this.client.model.resetChanges();
  }

  update({ choice, property }: Step): void {
    const product = this.pick(choice);
    if (!product) return;
    const word = this.say(product, property, "updated");
    const callbacks = this.listen(`"${word.value}"`, () => (word.state = "void"));
    this.client.update(product.context.getPath(), { [property]: word.value }, callbacks);
  }

  remove({ choice }: Step): void {
    const product = this.pick(choice);
    if (!product) return;
    const path = product.context.getPath();
    product.isRemoved = true;
    this.client.remove(
      path,
      this.listen(`DELETE ${path.slice(1)}`, () => (product.isRemoved = false)),
    );
  }

  create(): void {
    this.opened = { context: this.client.createEntry("/Products"), words: [] };
    this.products.push(this.opened);
    this.form.unbindElement().setBindingContext(this.opened.context);
    this.type({ property: "Name" });
  }

  open({ choice }: Step): void {
    this.opened = this.pick(choice) ?? this.opened;
    if (!isNew(this.opened)) this.form.setBindingContext(null).bindElement(this.opened.context.getPath());
  }

  refresh(): void {
    this.client.model.refresh();
  }

  grow(): void {
    this.list._oGrowingDelegate?.requestNewPage();
  }

  private get words(): Word[] {
    return this.products.flatMap(({ words }) => words);
  }

  /** Prefers the product in the form, since that is where changes meet. */
  private pick(choice: number): Product | undefined {
    const product = choice < 2 ? this.opened : this.products[(choice * 2) % this.products.length];
    return product.isRemoved || isNew(product) ? undefined : product;
  }

  private say(product: Product, property: string, state: Word["state"]): Word {
    const word = { property, state, value: `Word ${++this.wordCount}` };
    this.service.trace.push(`  ${product.context.getPath()}/${property} = ${word.value}`);
    product.words.push(word);
    return word;
  }

  private listen(mark: string, onError: () => void): Callbacks {
    const heard: string[] = [];
    this.calls.push({ mark, heard });
    return { success: () => heard.push("success"), error: () => (heard.push("error"), onError()) };
  }

  private async settle(order: number[] = []): Promise<void> {
    await pause();
    for (let count = 0; !this.service.isQuiet; count++) {
      if (count > 500) throw new Error("The requests do not end");
      this.service.answer(order[count]);
      await pause();
    }
  }

  private rowOf({ context }: Product) {
    return this.service.rows.find(({ ID }) => context.getPath() === `/Products(${ID})`);
  }

  private checkService(): void {
    for (const product of this.products) {
      const [row, path] = [this.rowOf(product), product.context.getPath()];
      const isSaved = product.words.some(({ state }) => state === "submitted");
      if (!isNew(product) || isSaved) expect(!row, `${path} is gone from the service`).toBe(!!product.isRemoved);
      for (const property of row ? PROPERTIES : []) {
        const words = product.words.filter(
          (word) => word.property === property && !["typed", "void"].includes(word.state),
        );
        const last = words.findLastIndex(({ state }) => state !== "perhaps");
        const held = String(row?.[property]);
        if (last < 0 && !held.startsWith("Word")) continue;
        const allowed = words.slice(Math.max(last, 0)).map(({ value }) => value);
        expect(allowed, `the last word for ${path}/${property}`).toContain(held);
      }
    }
  }

  /** What a control is to show: an edit that is not saved, else what the service holds. */
  private expectShown(texts: string[], product: Product, control: string): void {
    const row = product.isRemoved ? undefined : this.rowOf(product);
    const expected = PROPERTIES.map((property) => {
      const words = product.isRemoved ? [] : product.words.filter((word) => word.property === property);
      const last = words.findLast(({ state }) => state !== "void");
      return last?.state === "typed" || last?.state === "submitted" ? last.value : (row?.[property] ?? "");
    });
    expect(texts, `${product.context.getPath()} in the ${control}`).toEqual(expected);
  }

  private checkControls(): void {
    this.expectShown(
      this.fields.map((field) => field.getValue()),
      this.opened,
      "form",
    );
    const items = this.list.getItems() as StandardListItem[];
    const paths = this.service.rows.slice(0, Math.max(items.length, PAGE)).map(({ ID }) => `/Products(${ID})`);
    expect(
      items.map((item) => item.getBindingContext()?.getPath()),
      "rows of the list",
    ).toEqual(paths);
    for (const [index, item] of items.entries()) {
      const product = this.products.find(({ context }) => context.getPath() === paths[index]);
      expect(product, `the entry that became ${paths[index]}`).toBeDefined();
      this.expectShown([item.getTitle(), item.getDescription()], product!, "list");
    }
  }

  private checkRequests(): void {
    const lines = this.service.accepted.map(({ method, url, body }) => `${method} ${url} ${body}`);
    expect(this.service.ownRefusals, "refusals that nobody asked for").toEqual([]);
    expect(lines, "saves, of which none may be repeated").toEqual([...new Set(lines)]);
    expect(this.service.rows, "rows of the service").toHaveLength(
      this.products.filter(({ isRemoved }) => !isRemoved).length,
    );
    for (const { mark, heard } of this.calls) {
      const isDone = lines.some((line) => line.includes(mark));
      // A removal that was refused may have been asked for again.
      if (isDone && mark.startsWith("DELETE")) expect(heard, mark).toHaveLength(1);
      else expect(heard, mark).toEqual([isDone ? "success" : "error"]);
    }
  }
}

function isNew({ context }: Product): boolean {
  return !/\(\d+\)$/.test(context.getPath());
}

async function runMicrotasks(): Promise<void> {
  for (let depth = 0; depth < 12; depth++) await Promise.resolve();
}

/** Lets all that is due run, without real waiting. */
async function pause(): Promise<void> {
  await runMicrotasks();
  for (let round = 0; round < 20 && vi.getTimerCount() > 0; round++) {
    vi.runOnlyPendingTimers();
    await runMicrotasks();
  }
}

async function play(connect: Connect, useBatch: boolean, etags: boolean, scenario: Scenario): Promise<void> {
  const service = new HeldService({ products: PRODUCTS, etags });
  Object.assign(service, { isSlow: scenario.isSlow, verdicts: [...scenario.verdicts] });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const run = new Run(service, connect(service.url, useBatch));
  try {
    await run.play(scenario);
  } catch (cause) {
    throw new Error(`${String(cause)}\n${service.trace.join("\n")}`, { cause });
  } finally {
    run.destroy();
    await pause();
    vi.useRealTimers();
    vi.unstubAllGlobals();
  }
}

/**
 * Declares the generated runs for one generation. However reads, saves and answers overlap, once all is quiet the
 * service holds the user's last word for each property, every control shows what the service holds, and no save was
 * sent twice or reported as done when it was not. A failure comes with the shortest run found, request by request.
 *
 * Set VITE_OVERLAP_RUNS for a longer search with fresh seeds.
 */
export function testOverlaps(connect: Connect): void {
  const runs = Number(import.meta.env.VITE_OVERLAP_RUNS);
  const settings = runs ? { numRuns: runs } : { numRuns: 60, seed: 1 };
  const modes = [true, false].flatMap((useBatch) => [true, false].map((etags) => ({ useBatch, etags })));

  test.each(modes)(
    "saves hold however they overlap (batches: $useBatch, ETags: $etags)",
    { timeout: 600_000 },
    ({ useBatch, etags }) => {
      for (const level of ["fatal", "error", "warning"] as const) logged(level);
      return fc.assert(
        fc.asyncProperty(scenarios, (scenario) => play(connect, useBatch, etags, scenario)),
        settings,
      );
    },
  );
}
