// What measures itself settles at every width: a rendering that follows from a measurement never asks for the next.

import { expect, it, vi } from "vitest";
import type Control from "../../src/core/Control";
import UIArea from "../../src/core/UIArea";
import Bar from "../../src/m/bar/Bar";
import Button from "../../src/m/button/Button";
import CheckBox from "../../src/m/checkbox/CheckBox";
import Input from "../../src/m/input/Input";
import MultiInput from "../../src/m/multiInput/MultiInput";
import OverflowToolbar from "../../src/m/overflowToolbar/OverflowToolbar";
import SearchField from "../../src/m/searchField/SearchField";
import Select from "../../src/m/select/Select";
import Text from "../../src/m/text/Text";
import Token from "../../src/m/token/Token";
import Tokenizer from "../../src/m/token/Tokenizer";
import Toolbar from "../../src/m/toolbar/Toolbar";
import ToolbarSpacer from "../../src/m/toolbar/ToolbarSpacer";
import { settle, useFakeClock } from "./clock";
import { SCROLLERS } from "./scrollers";
import { classOf, nameOf, onStage } from "./stage";
import { SCENES, type Subject } from "./subjects";

useFakeClock();

/** A control may be rendered to be measured, once more to show what follows from that, and along with its parent. */
const MOST_RENDERINGS = 3;

/**
 * A function, because a control can have only one parent: each bar needs instances of its own.
 */
const items = () => [
  new Text({ text: "3" }),
  new Select({ width: "200px" }),
  new Input({ width: "140px" }),
  new Input({ width: "30%" }),
  new SearchField(),
  new ToolbarSpacer(),
  new CheckBox({ text: "Open" }),
  new Button({ text: "Save" }),
  new Button({ icon: "qel-icon://add" }),
];

/** Every run of neighbours, so that each kind of item is the last one to fit beside each other. */
const bars = [OverflowToolbar, Toolbar].flatMap((Bar): Subject[] =>
  items().map((_, first) => ({
    name: `${Bar.getMetadata().getName()} from item ${first}`,
    // The start is fixed and the end moves. From item 7 of the nine, the bars for ends 0 to 6 are
    // empty, the next holds item 7 alone, and the last holds items 7 and 8.
    scene: () => items().map((_, last) => new Bar({ content: items().slice(first, last + 1) })),
  })),
);

const tokens = () => ["Tea", "A longer token", "x", "The longest token of all"].map((text) => new Token({ text }));

const strips: Subject = {
  name: "bars and tokens of full width",
  // Bar is the imported class here, whereas in the list of bars above the callback's parameter of
  // the same name hides it.
  scene: () => [
    new Bar({ contentLeft: items()[0], contentMiddle: new MultiInput({ tokens: tokens() }), contentRight: items()[1] }),
    new MultiInput({ tokens: tokens() }),
    new Tokenizer({ tokens: tokens() }),
  ],
};

/** Names the nodes that change while nothing is done. */
async function findUnrest(): Promise<string[]> {
  const changes = new MutationObserver(() => undefined);
  changes.observe(document.body, { subtree: true, childList: true, attributes: true });
  await settle();
  const nodes = changes.takeRecords().map(({ target }) => nameOf(target as Element));
  changes.disconnect();
  return nodes;
}

for (const subject of [...bars, strips, ...SCENES, ...SCROLLERS]) {
  it(`${subject.name} settles at every width`, { timeout: 120_000 }, () =>
    onStage(subject, async ({ box, root, controls, act }) => {
      for (const control of controls) root.addContent(control);
      // The first rendering and the subject's own action are over before the spy is set, so they
      // do not count towards the limit.
      await settle();
      await act();

      // The spy still calls the real method. It sits on the prototype, so it sees renderings in
      // whichever UIArea they happen.
      const rendered = vi.spyOn(UIArea.prototype, "_onControlRendered");
      const faults = new Set<string>();
      // Goes through eleven widths, 1000, 910 and so on down to 100. The same controls stay in
      // place, so each step starts from the layout that the wider one has left.
      for (let width = 1000; width >= 100; width -= 90) {
        // Without this, renderings would add up over the widths and even a control that renders
        // once at each would soon pass the limit.
        rendered.mockClear();
        box.style.width = `${width}px`;
        await settle();
        const counts = new Map<Control, number>();
        // Counts per instance, not per class: two buttons rendered twice each stay within the
        // limit, while one rendered four times exceeds it.
        for (const [control] of rendered.mock.calls) counts.set(control, (counts.get(control) ?? 0) + 1);
        for (const [control, count] of counts) {
          if (count > MOST_RENDERINGS) faults.add(`${classOf(control)} renders ${count} times at ${width} px`);
        }
        for (const name of await findUnrest()) faults.add(`${name} goes on changing at ${width} px`);
      }
      // Compares the whole list, so that a failure names every class and width at once. The set
      // merges equal reports from several instances of a class.
      expect([...faults]).toEqual([]);
    }),
  );
}
