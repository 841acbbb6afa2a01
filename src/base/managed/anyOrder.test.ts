import fc from "fast-check";
import { expect, it } from "vitest";
import JSONModel from "../../model/json/JSONModel";
import Box from "./fixtures/Box";

/** Every node has the same members, so any chain of relative paths leads somewhere and tells where. */
function node(name: string, depth = 4): object {
  if (depth === 0) return { name };
  const [a, b, row] = ["a", "b", "row"].map((key) => node(`${name}.${key}`, depth - 1));
  return { name, a, b, rows: [row] };
}

/** Three objects, of which each is the parent of the next once they are linked. */
function createScene() {
  const boxes = [new Box(), new Box(), new Box()];
  const models = [new JSONModel(node("first")), new JSONModel(node("second"))];
  return { boxes, models };
}
type Scene = ReturnType<typeof createScene>;

/** For each thing that can be set, its ways. The last way that was taken is the one that counts. */
function choicesOf({ boxes, models }: Scene, level: number, model: string | undefined) {
  const box = boxes[level];
  const path = (text: string) => (model ? `${model}>${text}` : text);
  const bindRows = (text: string) => () =>
    box.bindItems({ path: path(text), template: new Box().bindText(path("name")) });
  return {
    text: [() => box.bindText(path("name")), () => box.bindText({ parts: [path("name"), path("/name")] })],
    items: [bindRows("rows"), bindRows("/a/rows")],
    model: [() => box.setModel(null, model), ...models.map((each) => () => box.setModel(each, model))],
    object: [() => box.unbindObject(model), ...["a", "/b"].map((text) => () => box.bindObject(path(text)))],
    context: [undefined, "/a", "/b"].map(
      (text) => () => box.setBindingContext(text ? models[0].getContext(text) : null, model),
    ),
    parent: [
      () => boxes[level - 1].setLid(box),
      () => boxes[level - 1].setLid(new Box({ lid: box }).setModel(models[1], model).getLid()),
    ],
  };
}

const KINDS = ["parent", "model", "context", "object", "text", "items"] as const;
type Step = [kind: (typeof KINDS)[number], level: number, way: number];

function play(steps: Step[], model: string | undefined): Scene {
  const scene = createScene();
  for (const [kind, level, way] of steps) {
    const ways: (() => unknown)[] = choicesOf(scene, level, model)[kind];
    ways[way % ways.length]();
  }
  return scene;
}

/** The last step of each kind for each object, from the top down. */
function inPlainOrder(steps: Step[]): Step[] {
  return [0, 1, 2].flatMap((level) =>
    KINDS.flatMap((kind) => steps.filter((step) => step[0] === kind && step[1] === level).slice(-1)),
  );
}

function shownBy(box: Box | undefined): unknown[] {
  if (!box) return [];
  return [box.getText(), box.itemTexts(), ...shownBy(box.getLid() ?? undefined)];
}

/** Adds what is missing for a linked tree whose root has a model. */
function completed(chosen: Step[]): Step[] {
  const steps = chosen.filter(([kind, level]) => kind !== "parent" || level > 0);
  const lastWay = (kind: Step[0], level: number) =>
    steps.findLast((step) => step[0] === kind && step[1] === level)?.[2];
  for (const level of [1, 2]) if (lastWay("parent", level) === undefined) steps.push(["parent", level, 0]);
  if ((lastWay("model", 0) ?? 0) % 3 === 0) steps.push(["model", 0, 1]);
  return steps;
}

it("bound objects end in the same state whichever comes first, also as clones, and leave the data alone", () => {
  const runs = fc.array(fc.tuple(fc.constantFrom(...KINDS), fc.nat(2), fc.nat(5)), { maxLength: 24, size: "max" });
  // The middle object has a model of its own, and gives up its object binding after all else is in place.
  const lateUnbinding = completed([
    ["parent", 2, 0],
    ["parent", 1, 0],
    ["object", 1, 1],
    ["text", 2, 0],
    ["model", 0, 1],
    ["context", 0, 1],
    ["context", 1, 0],
    ["object", 1, 0],
  ]);

  const endsAlike = fc.property(runs.map(completed), fc.constantFrom(undefined, "named"), (steps, model) => {
    const { boxes, models } = play(steps, model);
    const expected = shownBy(play(inPlainOrder(steps), model).boxes[0]);
    const clone = boxes[0].clone();
    const holder = new Box({ lid: clone });
    expect([shownBy(boxes[0]), shownBy(clone)]).toEqual([expected, expected]);

    holder.destroy();
    boxes[0].destroy();
    expect(models.map((each) => each.getData())).toEqual([node("first"), node("second")]);
    expect(models.flatMap((each) => each.aBindings)).toEqual([]);
  });
  fc.assert(endsAlike, { numRuns: 500, seed: 1, examples: [[lateUnbinding, undefined]] });
});
