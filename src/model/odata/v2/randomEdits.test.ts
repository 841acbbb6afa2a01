/*
 * Plays random lists of edits, resets, creations and submissions against a test service that
 * delays, refuses or drops requests. Beside the model it keeps its own record of what was typed
 * into each entity. After the last step each typed value must be pending or saved, and further
 * submissions must bring the rest to the service. Repeated rows and request bodies are then
 * counted and held against the faults that could explain them.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import type { Fault } from "../../../../test/services/odata/protocol";
import { MODES, trafficOf, until, writesOf } from "../../../../test/support/odata";
import { logged } from "../../../../test/support/stage";
import type Context from "../../Context";
import { idle, openShopWith, sent, submit } from "./fixtures/shop";

/**
 * The delays let later steps run while a request is still unanswered. As 60 exceeds 40, a later
 * refusal can arrive before an earlier success.
 */
const FAULTS = {
  none: {},
  delayed: { delay: 60 },
  refused: { status: 503 },
  refusedLate: { status: 503, delay: 40 },
  dropped: { cut: "connection" },
} satisfies Record<string, Omit<Fault, "match">>;

type FaultName = keyof typeof FAULTS;

type Step =
  | { type: "edit"; entity: number; property: string }
  | { type: "reset"; entity: number }
  | { type: "submit"; fault: FaultName }
  | { type: "create" | "wait" };

const step: fc.Arbitrary<Step> = fc.oneof(
  {
    weight: 6,
    arbitrary: fc.record({
      type: fc.constant("edit" as const),
      entity: fc.nat(5),
      property: fc.constantFrom("Name", "SupplierID"),
    }),
  },
  {
    weight: 4,
    arbitrary: fc.record({
      type: fc.constant("submit" as const),
      fault: fc.constantFrom(...(Object.keys(FAULTS) as FaultName[])),
    }),
  },
  { weight: 1, arbitrary: fc.record({ type: fc.constant("reset" as const), entity: fc.nat(5) }) },
  { weight: 3, arbitrary: fc.record({ type: fc.constantFrom("create" as const, "wait" as const) }) },
);

/** An entity as its user knows it: by its form, with the values typed since the last reset. */
interface Form {
  context: Context;
  typed: Record<string, string>;
}

async function play(steps: Step[], useBatch: boolean): Promise<void> {
  const { service, model } = await openShopWith("/Products", { useBatch }, { products: 1 });
  const forms: Form[] = [{ context: model.getContext("/Products(1)"), typed: {} }];
  const faults: FaultName[] = [];
  let sentCount = trafficOf(service).length;
  // In a batch requestSent fires for each part, so only batchRequestSent matches what the service
  // counts as one request.
  model.attachEvent(useBatch ? "batchRequestSent" : "requestSent", () => sentCount++);

  for (const [number, step] of steps.entries()) {
    if (step.type === "edit") {
      // The index wraps round: with two forms, entity 5 means the second.
      const { context, typed } = forms[step.entity % forms.length];
      // The step number makes each value unique, so an older value cannot pass for the newest, and
      // equal request bodies betray a repeat.
      model.setProperty(step.property, (typed[step.property] = `Edit ${number}`), context);
    } else if (step.type === "reset") {
      const form = forms[step.entity % forms.length];
      model.resetChanges([model.getKey(form.context)!]);
      form.typed = {};
    } else if (step.type === "create") {
      // The weight marks the creation: step 7 gives 107, and a second row with 107 means that it
      // was carried out twice.
      forms.push({ context: model.createEntry("/Products", { properties: { Weight: 100 + number } })!, typed: {} });
    } else if (step.type === "submit") {
      faults.push(step.fault);
      service.fault({ match: "POST", ...FAULTS[step.fault] });
      model.submitChanges();
      await sent(model);
      // Answers may overtake each other, but the service sees the submissions in their order.
      await until(() => trafficOf(service).length >= sentCount);
    } else await idle(model);
  }

  await idle(model);
  const savedRow = ({ context }: Form) =>
    service.rows("Products").find(({ ID }) => context.getPath() === `/Products(${ID})`);
  for (const form of forms) {
    // The empty object covers an entry that was reset before it was saved. It matches only if
    // nothing was typed since.
    expect(model.getPendingChanges()[model.getKey(form.context)!] ?? savedRow(form) ?? {}).toMatchObject(form.typed);
  }

  // After three submit steps up to four more submissions run, so one can still succeed if each
  // fault spoils another.
  for (let round = 0; round <= faults.length && model.hasPendingChanges(); round++) await submit(model);
  expect(model.hasPendingChanges()).toBe(false);
  for (const form of forms) expect(savedRow(form) ?? {}).toMatchObject(form.typed);

  // Only a request that failed may be repeated, and only one whose answer was lost may have been carried out twice.
  const countOf = (...names: FaultName[]) => faults.filter((name) => names.includes(name)).length;
  const repeats = (values: unknown[]) => values.length - new Set(values).size;
  // One lost batch can hold creations for several forms, hence the factor.
  expect(repeats(service.rows("Products").map(({ Weight }) => Weight))).toBeLessThanOrEqual(
    countOf("dropped") * forms.length,
  );
  if (countOf("refused", "refusedLate", "dropped") === 0)
    expect(repeats(writesOf(service).map(({ body }) => body))).toBe(0);
}

test.each(MODES)(
  "whatever happens to requests sent $mode, no edit is lost or sent twice",
  { timeout: 120_000 },
  ({ useBatch }) => {
    for (const level of ["fatal", "error", "warning"] as const) logged(level);
    // The fixed seed yields the same twenty lists each time, so a failing list can be played
    // again.
    return fc.assert(
      fc.asyncProperty(fc.array(step, { minLength: 6, maxLength: 20, size: "max" }), (steps) => play(steps, useBatch)),
      { numRuns: 20, seed: 1 },
    );
  },
);
