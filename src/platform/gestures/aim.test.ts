// New data puts another entry under a finger that is on its way.

import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { commands } from "vitest/browser";
import { boxOf, centreOf, tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import Item from "../../core/items/Item";
import Button from "../../m/button/Button";
import VBox from "../../m/flexBox/VBox";
import CustomListItem from "../../m/list/items/CustomListItem";
import List from "../../m/list/List";
import Select from "../../m/select/Select";
import JSONModel from "../../model/json/JSONModel";
import { forgetFirstTap } from "./secondTap";

type Entries = { name: string; price: number }[];

/**
 * Each call gives a model of its own. The selected key is that of the last entry, so a wrong
 * choice among the first ones shows as another key.
 */
const makeModel = () =>
  new JSONModel({ entries: ["Ale", "Beer", "Cider"].map((name) => ({ name, price: 1 })), key: "Cider" });

/** Puts an entry in front if `isNew`, and gives all a new price, while the finger is on its way. */
function change(model: JSONModel, isNew: boolean): void {
  const entries = (structuredClone(model.getProperty("/entries")) as Entries).map((each) => ({
    ...each,
    price: each.price + 1,
  }));
  model.setProperty("/entries", isNew ? [{ name: "New", price: 0 }, ...entries] : entries);
  flush();
}

/**
 * Takes a point that was measured earlier, not an element, so the finger comes down where the
 * entry was before `change`.
 */
async function press(point: { x: number; y: number }): Promise<void> {
  await commands.finger("down", point);
  await commands.finger("up", point);
}

/** Lets somebody have a look. */
async function look(): Promise<void> {
  // `finished` rejects when an animation is cancelled, and `allSettled` waits for the others all
  // the same. The 1000 ms of fake time then exceed the 50 ms of rest after which `aim.ts` notes
  // what the page shows.
  await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
  await vi.advanceTimersByTimeAsync(1000);
  forgetFirstTap();
}

// With `requestAnimationFrame` held too, a view from `noteMove` keeps `until` at `Infinity` until
// fake time moves on, so it counts as recent however long the real press takes.
beforeEach(async () => {
  // The finger takes as long as the test wants.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "requestAnimationFrame"] });
  await commands.emulateTouch(true);
  onTestFinished(() => commands.emulateTouch(false));
});

it("a finger presses no button that has taken the place of another, but any that is still there", async () => {
  const model = makeModel();
  const pressed: unknown[] = [];
  // The entries of the model share one price, so their buttons share one text, and the text cannot
  // tell them apart.
  const button = new Button({
    text: "Remove {price}",
    press: (event) => pressed.push(event.getSource().getBindingContext()!.getProperty("name")),
  });
  const list = render(new List({ items: { path: "/entries", template: new CustomListItem({ content: button }) } }));
  list.setModel(model);
  flush();
  await look();
  const point = centreOf(list.$().find("button")[1]);
  // Turns "Remove 1" into "Remove 2" but leaves Beer in its place, so the press counts.
  change(model, false);
  await press(point);
  expect(pressed).toEqual(["Beer"]);

  await look();
  // Ale comes under the old point, where Beer was, so this press does nothing. The tap after it
  // does reach Ale.
  change(model, true);
  await press(point);
  expect(pressed).toEqual(["Beer"]);
  await tap(point);
  expect(pressed).toEqual(["Beer", "Ale"]);
});

it.each(["its list", "the page above it"])(
  "a finger chooses no neighbour in a select when %s gets an entry",
  async (place) => {
    const model = makeModel();
    const items = { path: "/entries", template: new Item({ key: "{name}", text: "{name}" }) };
    const select = new Select({ selectedKey: "{/key}", items });
    const above = new List({
      items: {
        path: "above>/entries",
        template: new CustomListItem({ content: new Button({ text: "{above>name}" }) }),
      },
    });
    const other = makeModel();
    render(new VBox({ items: [above, select] }).setModel(model).setModel(other, "above"));
    await tap(select);
    await look();
    const rows = () => select.getPicker()!.$().find("li");
    // Only 8 pixels below the upper edge of Beer, so a slightly larger shift downwards already
    // brings the row before it under the finger.
    const point = { x: centreOf(rows()[1]).x, y: boxOf(rows()[1]).top + 8 };
    change(place === "its list" ? model : other, true);
    await press(point);
    expect([select.isOpen(), model.getProperty("/key")]).toEqual([true, "Cider"]);
    await tap(rows()[1]);
    // In its own list the new entry makes Ale the second row; an entry in the list above leaves
    // Beer there.
    expect(model.getProperty("/key")).toBe(place === "its list" ? "Ale" : "Beer");
  },
);
