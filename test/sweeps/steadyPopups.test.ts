// A popup takes its width from its content, and much content arranges itself by the width that it has. Both come to rest.

import { expect, it } from "vitest";
import type Control from "../../src/core/Control";
import type Dialog from "../../src/m/dialog/Dialog";
import type Popover from "../../src/m/popover/Popover";
import { next } from "../support/events";
import { bootFrame, type Frame } from "../support/frame";
import { type Make, makerFor } from "./typingPlaces";

/**
 * The makers take `make` as a parameter because the frame, and with it the classes, exists only
 * once a test runs. Each call gives a new control.
 */
const text = (make: Make) => make("m.Text", { text: "{name}" });
const button = (make: Make) => make("m.Button", { text: "{name}" });
const item = (make: Make) => make("ui.core.Item", { text: "{name}", key: "{name}" });
const record = (make: Make) => make("m.HBox", { items: [text(make), make("m.Button", { text: "Remove" })] });
/**
 * Gives the settings that bind the aggregation `name` to the rows of the model, with one copy of
 * the template per row. Adding rows to the model thus adds content to a popup that is already
 * open.
 */
const rowsIn = (name: string, template: object) => ({ [name]: { path: "/rows", template } });

const form = (layout: string, make: Make) =>
  make("ui.layout.form.SimpleForm", { layout, ...rowsIn("content", record(make)) });

const CONTENT: Record<string, (make: Make) => Control> = {
  "a form": (make) => form("ResponsiveLayout", make),
  "a form in a responsive grid": (make) => form("ResponsiveGridLayout", make),
  "a form in a grid": (make) => form("GridLayout", make),
  "a flow layout": (make) => make("ui.layout.ResponsiveFlowLayout", rowsIn("content", record(make))),
  "a grid": (make) => make("ui.layout.Grid", rowsIn("content", record(make))),
  "a box that wraps": (make) => make("m.HBox", { wrap: "Wrap", ...rowsIn("items", record(make)) }),
  "a toolbar": (make) => make("m.Toolbar", rowsIn("content", button(make))),
  "an overflow toolbar": (make) => make("m.OverflowToolbar", rowsIn("content", button(make))),
  segments: (make) => make("m.SegmentedButton", rowsIn("items", make("m.SegmentedButtonItem", { text: "{name}" }))),
  "radio buttons": (make) =>
    make("m.RadioButtonGroup", { columns: 3, ...rowsIn("buttons", make("m.RadioButton", { text: "{name}" })) }),
  tabs: (make) => make("m.IconTabBar", rowsIn("items", make("m.IconTabFilter", { text: "{name}" }))),
  tokens: (make) => make("m.MultiInput", rowsIn("tokens", make("m.Token", { text: "{name}" }))),
  // The keys must be among the names that `people` makes. Even the shortest list, Person 0 to
  // Person 3, has both.
  choices: (make) =>
    make("m.MultiComboBox", { selectedKeys: ["Person 1", "Person 2"], ...rowsIn("items", item(make)) }),
  "a table": (make) => {
    // The columns ask for 0, 10, 20, 30 and 40rem. As the width shrinks, they move one after the
    // other into the pop-in, which makes the rows higher.
    const columns = Array.from({ length: 5 }, (_, index) =>
      make("m.Column", {
        header: make("m.Text", { text: "Name" }),
        minScreenWidth: `${index * 10}rem`,
        demandPopin: true,
      }),
    );
    const cells = columns.map(() => text(make));
    return make("m.Table", { columns, ...rowsIn("items", make("m.ColumnListItem", { cells })) });
  },
  "a list": (make) =>
    make(
      "m.List",
      rowsIn("items", make("m.StandardListItem", { title: "{name}", description: "{name}", info: "New" })),
    ),
};

const people = (length: number) => Array.from({ length }, (_, index) => ({ name: `Person ${index}` }));

/** More frames than lie between two looks at what has changed its size. */
const FRAMES_AT_REST = 25;
/**
 * Bounds the wait for a popup that swings between sizes for ever, so that it is reported and does
 * not run into the timeout.
 */
const MOST_FRAMES = 200;

/** Waits until no popup changes its size any more, and returns those that go on. */
async function findRestless({ window }: Frame, popups: Map<string, Control>): Promise<string[]> {
  // One entry per frame, from a popup's name to its size, such as "400x300".
  const frames: Map<string, string>[] = [];
  let restless: string[] = [];
  do {
    await new Promise((resolve) => window.requestAnimationFrame(resolve));
    const sizeOf = ({ offsetWidth, offsetHeight }: HTMLElement) => `${offsetWidth}x${offsetHeight}`;
    // Every popup has to be open and rendered here, since a missing node would throw.
    frames.push(new Map([...popups].map(([name, popup]) => [name, sizeOf(popup.getDomRef()!)])));
    const latest = frames.slice(-FRAMES_AT_REST);
    // Each name is followed by its distinct sizes within the last 25 frames. ["tabs", "400x300"]
    // has two entries and is at rest. With "410x300" as a third, it is reported as "tabs 400x300
    // 410x300". A popup that takes its final size in frame 10 counts as restless until frame 34,
    // when the older sizes have left the window.
    restless = [...popups.keys()]
      .map((name) => [name, ...new Set(latest.map((sizes) => sizes.get(name)))])
      .filter((sizes) => sizes.length > 2)
      .map((sizes) => sizes.join(" "));
  } while (frames.length < FRAMES_AT_REST || (restless.length > 0 && frames.length < MOST_FRAMES));
  return restless;
}

it.each(["m.Dialog", "m.Popover"])(
  "%s comes to rest around whatever follows its width",
  { timeout: 120_000 },
  async (className) => {
    const frame = await bootFrame({ width: 1280, height: 800, config: { libs: "qel.m,qel.ui.layout" } });
    const make = makerFor(frame);
    const { resize } = frame.load("qel/ui/Device");
    const opener = make("m.Button", { text: "Open" }).placeAt("content");
    frame.core.applyChanges();

    // All popups share this model, so one `setProperty` disturbs all of them at once. Its class
    // comes from the frame, like those of the controls.
    const model = new (frame.load("qel/ui/model/json/JSONModel"))({ rows: people(4) });
    const popups = new Map<string, Dialog | Popover>();
    for (const [name, build] of Object.entries(CONTENT)) {
      const title = "Responsible for this project and its budget";
      const popup = make<Dialog | Popover>(className, { title, content: build(make), models: model });
      // All popups stay open together until the end. Opening the next one must not close those
      // before it, as `findRestless` measures them all.
      popup.oPopup!.setAutoClose(false);
      popups.set(name, popup);
      await next("openBy" in popup ? popup.openBy(opener) : popup.open(), "afterOpen");
    }

    // Listens before it changes the width, so the event cannot be missed. The width has to differ
    // from the present one: without a resize, the promise would never settle.
    const resizeTo = async (width: number) => {
      const resized = new Promise((resolve) => resize.attachHandler(resolve));
      frame.element.style.width = `${width}px`;
      await resized;
    };
    // The steps run in this order on the same popups and build on each other: 4, 5, then 20 rows,
    // and the window goes from 1280 to 700 and back with all 20 in place.
    const changes: Record<string, () => unknown> = {
      "the opening": () => {},
      "a row more": () => model.setProperty("/rows", people(5)),
      "many rows more": () => model.setProperty("/rows", people(20)),
      "a narrow window": () => resizeTo(700),
      "a wide window": () => resizeTo(1280),
    };
    // Faults are gathered over all steps, so that a failure shows each step with its popups.
    const restless: Record<string, string[]> = {};
    for (const [name, change] of Object.entries(changes)) {
      await change();
      const found = await findRestless(frame, popups);
      if (found.length > 0) restless[name] = found;
    }
    expect(restless).toEqual({});
  },
);
