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
  createEntry(path: string, properties?: Record<string, string>): Context;
  submitChanges(): void;
  /** `update` sends no ETag, so its caller accepts that it may replace what somebody else has written. */
  updatesBlindly?: boolean;
  /** Edits leave without a submit. One that is refused is never sent again, so the service refuses none. */
  savesAtOnce?: boolean;
  /** `update` and `remove` wait for a submit. */
  defersCalls?: boolean;
}

/** `onFailure` is to run for each save of which the user hears that it failed. */
type Connect = (url: string, useBatch: boolean, onFailure: () => void) => Client;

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
  refresh: 2,
  reset: 1,
  grow: 1,
  meddle: 3,
  snatch: 1,
};

const scenarios = fc.record({
  /** Whether somebody else changes and removes products meanwhile, and reads may fail. */
  isDisturbed: fc.boolean(),
  readFailures: fc.array(fc.boolean(), { maxLength: 12 }),
  /** Where the service puts its ETags, if it has any. */
  eTagPlace: fc.constantFrom<"header" | "body" | true>("header", "body", true),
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

type Property = (typeof PROPERTIES)[number];

/** A value that the user has given to a property. "perhaps" is one that was reset after a save which may have failed. */
interface Word {
  property: Property;
  value: string;
  state: "typed" | "submitted" | "updated" | "perhaps" | "void";
  /** What the user had seen in that property by then. */
  known: unknown[];
}

/** A product as the user knows it. The context of a created one moves to the key that the service gives it. */
interface Product {
  context: Context;
  words: Word[];
  isRemoved?: boolean;
  /** The properties that somebody else has written to. */
  meddledWith: Set<Property>;
  /** Somebody else has removed it. */
  isGone?: boolean;
  /** All that the model has shown of it. */
  shown: Record<Property, Set<unknown>>;
}

function toProduct(context: Context): Product {
  return { context, words: [], meddledWith: new Set(), shown: { Name: new Set(), SupplierID: new Set() } };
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
  private isFormFilled = false;
  private readonly isDisturbed: boolean;
  private readonly hasETags: boolean;
  private failures = 0;

  constructor(service: HeldService, connect: (onFailure: () => void) => Client, scenario: Scenario, etags: boolean) {
    const client = connect(() => this.failures++);
    this.service = service;
    this.client = client;
    this.isDisturbed = scenario.isDisturbed;
    this.hasETags = etags;
    if (client.savesAtOnce) service.verdicts = [];
    this.hasRefusals = this.isDisturbed || service.verdicts.some((verdict) => verdict !== "accept");
    this.products = service.rows.map(({ ID }) => toProduct(client.model.getContext(`/Products(${ID})`)));
    this.opened = this.products[0];
    this.list.setModel(client.model);
    this.form.setModel(client.model).bindElement("/Products(1)");
  }

  async play({ steps, lastAnswers, readFailures }: Scenario): Promise<void> {
    await this.settle();
    if (this.isDisturbed) this.service.readFailures = [...readFailures];
    for (const step of steps) {
      if (step.action === "answer") await runMicrotasks();
      else this.service.trace.push(step.action);
      this[step.action](step);
      // The second generation collects what is to be submitted only after the caller has returned.
      if (step.action === "submit") await runMicrotasks();
      if (step.pauses || step.action === "answer") await pause();
      this.look();
    }
    if (this.client.defersCalls) this.submit();
    await this.settle(lastAnswers);
    if (!this.hasRefusals) this.checkService();
    if (!this.isDisturbed) this.checkControls();

    this.service.verdicts = [];
    this.service.readFailures = [];
    if (this.isDisturbed) await this.endConflicts();
    this.submit();
    await this.settle();
    expect(this.client.model.hasPendingChanges(), "pending changes").toBe(false);
    if (!this.isDisturbed) this.checkService();
    this.checkRequests();
    this.checkReplacements();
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

  /** Somebody else writes to a product, preferably to the one in the form. */
  meddle({ choice, property }: Step): void {
    const product = choice < 4 ? this.opened : this.products[choice % this.products.length];
    const row = this.rowOf(product);
    if (!row || !this.isDisturbed) return;
    product.meddledWith.add(property);
    this.service.change(Number(row.ID), { [property]: `Theirs ${++this.wordCount}` });
  }

  snatch({ choice }: Step): void {
    const product = this.products[choice % this.products.length];
    const row = this.rowOf(product);
    if (!row || !this.isDisturbed) return;
    product.isGone = true;
    this.service.remove(Number(row.ID));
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

  /** Some new products get their name at once, and need no edit. */
  create({ choice }: Step): void {
    const value = `Word ${++this.wordCount}`;
    const isNamed = choice % 2 === 0;
    this.opened = toProduct(this.client.createEntry("/Products", isNamed ? { Name: value } : undefined));
    this.products.push(this.opened);
    this.isFormFilled = false;
    this.form.unbindElement().setBindingContext(this.opened.context);
    const state = this.client.savesAtOnce ? "submitted" : "typed";
    if (isNamed) this.opened.words.push({ property: "Name", value, state, known: [] });
    else this.type({ property: "Name" });
  }

  open({ choice }: Step): void {
    this.opened = this.pick(choice) ?? this.opened;
    this.isFormFilled = false;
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

  /** Takes in what is on the screen. A form may lose its product only if the service has. */
  private look(): void {
    for (const { context, shown } of this.products) {
      for (const property of PROPERTIES) shown[property].add(context.getProperty(property));
    }
    const { context, isRemoved, isGone } = this.opened;
    const isFilled = this.form.getBindingContext() === context && !!context.getObject();
    if (this.isFormFilled && !isRemoved && !isGone) expect(isFilled, "the form still shows its product").toBe(true);
    this.isFormFilled = isFilled;
  }

  private say(product: Product, property: Property, state: Word["state"]): Word {
    this.look();
    const word = { property, state, value: `Word ${++this.wordCount}`, known: [...product.shown[property]] };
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

  /**
   * Saves all that can be saved. The rest must be edits of what somebody else has changed or removed too, and the user
   * must have heard of it. Those are given up.
   */
  private async endConflicts(): Promise<void> {
    await this.readAll();
    // What a refused change has taken down with it gets through at the second try.
    for (let attempt = 0; attempt < 2; attempt++) {
      if (!this.client.savesAtOnce) this.failures = 0;
      this.submit();
      await this.settle();
    }
    for (const product of this.products) {
      const row = this.rowOf(product);
      const isSaved = row && PROPERTIES.every((name) => (product.context.getProperty(name) ?? null) === row[name]);
      const path = product.context.getPath();
      const words = product.words.filter(({ state }) => state === "submitted");
      const given = product.words.filter(({ state }) => state === "submitted" || state === "updated");
      const last = PROPERTIES.map((name) => given.findLast(({ property }) => property === name));
      const lost = last.filter((word) => word && !this.hasTaken(word)).map((word) => word?.value);
      if (isSaved) expect(lost, `${path} has lost`).toEqual([]);
      if (isSaved || product.isRemoved || (!row && lost.length === 0)) continue;
      const isContested = words.some(({ property }) => product.meddledWith.has(property));
      expect(this.failures, `refusals that the user has heard of, with ${path} unsaved`).toBeGreaterThan(0);
      if (!this.client.savesAtOnce) expect(product.isGone || isContested, `${path} is unsaved for a reason`).toBe(true);
    }
    for (const word of this.words) word.state = "void";
    this.client.model.resetChanges();
    await this.readAll();
  }

  /** Reads what the controls show, and each product that the service has. */
  private async readAll(): Promise<void> {
    const { model } = this.client;
    model.refresh();
    for (const { ID } of this.service.rows) {
      model.createBindingContext(`/Products(${ID})`, null, undefined, () => {}, true);
    }
    await this.settle();
  }

  /** Whatever the client has replaced of somebody else's must have been seen by the user who gave the new value. */
  private checkReplacements(): void {
    for (const { key, property, replaced, value } of this.service.replacements) {
      if (!String(replaced).startsWith("Theirs") || property === "version") continue;
      const product = this.products.find(({ context }) => context.getPath() === `/${key}`);
      const word = product?.words.find((candidate) => candidate.value === value);
      expect(word, `who has replaced "${replaced}" by "${value}" in ${key}/${property}`).toBeDefined();
      const isUnread = word?.known.every((shown) => shown === undefined);
      const isBlind =
        !this.hasETags ||
        isUnread ||
        (this.client.updatesBlindly && this.calls.some(({ mark }) => mark === `"${value}"`));
      if (!isBlind) expect(word!.known, `seen before "${value}" was written to ${key}/${property}`).toContain(replaced);
    }
  }

  private hasTaken({ value }: Word): boolean {
    return this.service.accepted.some(({ body }) => body.includes(`"${value}"`));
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
    const texts = this.fields.map((field) => field.getValue());
    const isGivenUp = this.isDisturbed && isNew(this.opened);
    if (!this.opened.isGone && !isGivenUp) this.expectShown(texts, this.opened, "form");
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
    /** A save may also be refused because the read that was to bring its ETag has failed. */
    const isDisturbed = (url: string) =>
      this.service.failedReads.includes(url) ||
      this.products.some(
        ({ context, isGone, meddledWith }) => `/${url}` === context.getPath() && (isGone || meddledWith.size > 0),
      );
    expect(
      this.service.ownRefusals.filter(({ urls }) => !urls.some(isDisturbed)),
      "refusals that nobody asked for",
    ).toEqual([]);
    expect(lines, "saves, of which none may be repeated").toEqual([...new Set(lines)]);
    // An entry that nobody submits is not sent again after a refusal.
    const isComplete = !this.isDisturbed || !this.client.savesAtOnce;
    if (isComplete)
      expect(this.service.rows, "rows of the service").toHaveLength(
        this.products.filter(({ isRemoved, isGone }) => !isRemoved && !isGone).length,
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
  for (let depth = 0; depth < 40; depth++) await Promise.resolve();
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
  const service = new HeldService({ products: PRODUCTS, etags: etags && scenario.eTagPlace });
  Object.assign(service, { isSlow: scenario.isSlow, verdicts: [...scenario.verdicts] });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const run = new Run(service, (onFailure) => connect(service.url, useBatch, onFailure), scenario, etags);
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
 * Set VITE_OVERLAP_RUNS for a longer search with fresh seeds. VITE_OVERLAP_SEED and VITE_OVERLAP_PATH play again what a
 * failure has printed.
 */
export function testOverlaps(connect: Connect): void {
  const { VITE_OVERLAP_RUNS: runs, VITE_OVERLAP_SEED: seed, VITE_OVERLAP_PATH: path } = import.meta.env;
  const settings = runs ? { numRuns: Number(runs) } : { numRuns: 60, seed: Number(seed ?? 1), path };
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
