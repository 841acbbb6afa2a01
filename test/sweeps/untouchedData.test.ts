// With all its properties and selections bound two-way, a control that nobody uses leaves the data as it was.

import { describe, expect, it } from "vitest";
import { equal } from "../../src/kit/objects";
import JSONModel from "../../src/model/json/JSONModel";
import DateType from "../../src/model/type/Date";
import Float from "../../src/model/type/Float";
import type SimpleType from "../../src/model/SimpleType";
import { WRITES_ON_ITS_OWN } from "./exceptions";
import { heldBy, hold, MODEL_SUBJECTS, type ModelSubject, onStage, open, settle, useStage } from "./modelStage";
import { AS_DECLARED, createBound, FLAVOURS, lookUp, recordOf, REVERSED, Sample } from "./samples";

/** A field whose value is bound through a type. The values are those of the flavours, in their order. */
const typed = (className: string, type: SimpleType, values: unknown[]): ModelSubject => ({
  name: `${className} through the type ${type.getName()}`,
  sample: (flavour) => new Sample(className, { value: values[FLAVOURS.indexOf(flavour)] }, { value: type }),
});

const NUMBERS = [1.23456, 7, 150];
const DATES = [new Date(1940, 0, 5, 9, 30), new Date(2015, 0, 5), new Date(12000, 0, 1), "never"];
const TYPED_FIELDS = [
  ...["Input", "TextArea", "ComboBox", "MultiInput", "SearchField", "Slider", "RatingIndicator"].map((name) =>
    typed(`qel.m.${name}`, new Float({ maxFractionDigits: 1 }, { maximum: 100 }), NUMBERS),
  ),
  ...["Input", "DatePicker", "DateTimeInput"].map((name) =>
    typed(`qel.m.${name}`, new DateType({ pattern: "dd.MM.yy" }), DATES),
  ),
];

type Members = Record<string, unknown>;
const hasMembers = (value: unknown): value is Members =>
  typeof value === "object" && !!value && !(value instanceof Date);

/** The paths at which two values differ, each with both values. */
function differences(was: unknown, is: unknown, path: string[] = []): [path: string[], was: unknown, is: unknown][] {
  if (equal(was, is)) return [];
  if (!hasMembers(was) || !hasMembers(is)) return [[path, was, is]];
  return Object.keys({ ...was, ...is }).flatMap((key) => differences(was[key], is[key], [...path, key]));
}

/**
 * Takes a control through its life, and describes the first change of each value. The data has a record per flavour.
 * With `fixed`, the children are not made by a binding, and the settings come in reverse.
 */
function findWrites({ sample }: ModelSubject, fixed: boolean): string[] {
  const { className } = sample("plain");
  const createData = (withLists = true) =>
    Object.fromEntries(FLAVOURS.map((flavour) => [flavour, recordOf(sample(flavour), withLists)]));
  const expected = createData();
  const [first, second] = [new JSONModel(createData()), new JSONModel(createData())];
  const writes = new Map<string, string>();

  function check(step: string, action: () => unknown): void {
    action();
    settle();
    for (const [path, was, is] of [first, second].flatMap((model) => differences(expected, model.getData()))) {
      const change = `${path.slice(1).join("/")} from ${JSON.stringify(was)}`;
      if (writes.has(change) || lookUp(WRITES_ON_ITS_OWN, className, change)) continue;
      writes.set(change, `${step} changes ${path[0]}/${change} to ${JSON.stringify(is)}`);
    }
  }

  /** Shows a record whose lists are empty, and fills them. What was written meanwhile stays. */
  function loadItemsLate(flavour: string): void {
    const record = createData(false)[flavour];
    second.setData({ ...createData(), [flavour]: record });
    settle();
    for (const [path, , list] of differences(createData(false)[flavour], expected[flavour])) {
      second.setProperty(`/${flavour}/${path.join("/")}`, structuredClone(list), undefined, true);
    }
    second.refresh();
  }

  onStage((show) => {
    const holder = hold(createBound(sample("plain"), fixed ? REVERSED : AS_DECLARED, fixed));
    check("the first model", () => holder.bindElement("/plain").setModel(first));
    check("the first rendering", () => show(holder));
    check("opening", () => open(holder));
    for (const flavour of ["other", "high", "low", "unset", "missing", "other", "plain", "high"]) {
      check(`the context ${flavour}`, () => holder.bindElement(`/${flavour}`));
      check(`rendering ${flavour}`, () => heldBy(holder).invalidate());
    }
    check("a forced refresh", () => first.refresh(true));
    check("another model", () => holder.setModel(second));
    for (const flavour of fixed ? [] : FLAVOURS) {
      holder.bindElement(`/${flavour}`);
      check("loading the items late", () => loadItemsLate(flavour));
    }

    const clone = holder.bindElement("/plain").clone();
    check("cloning", () => show(clone));
    check("destroying a clone", () => clone.destroy());
    check("taking the model away", () => holder.setModel(null));
    check("giving a model back", () => holder.setModel(first));
    check("destroying", () => holder.destroy());
  });
  return [...writes.values()];
}

describe("leaves its data as it was", { timeout: 120_000 }, () => {
  useStage();
  for (const subject of [...MODEL_SUBJECTS, ...TYPED_FIELDS]) {
    it(subject.name, () => {
      const faults = [...findWrites(subject, false), ...findWrites(subject, true)];
      expect(faults).toEqual([]);
    });
  }
});
