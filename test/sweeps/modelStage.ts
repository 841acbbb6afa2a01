// What the two model sweeps try, and where they show it.

import { beforeEach, vi } from "vitest";
import { isA } from "../../src/base/classes";
import { callMethod, hasMethod } from "../../src/base/managed/members";
import type Control from "../../src/core/Control";
import ScrollContainer from "../../src/m/scrollContainer/ScrollContainer";
import { flush, logged } from "../support/stage";
import { useFakeClock } from "./clock";
import { type Flavour, Sample, sampleOf } from "./samples";
import { CONTROLS, standsAlone } from "./subjects";

export interface ModelSubject {
  name: string;
  sample: (flavour: Flavour) => Sample;
}

/** A control whose sample has some settings replaced. Null removes one. */
function variant(className: string, name: string, changes: (flavour: Flavour) => object): ModelSubject {
  function sample(flavour: Flavour): Sample {
    const entries = Object.entries({ ...sampleOf(className, flavour).settings, ...changes(flavour) });
    return new Sample(className, Object.fromEntries(entries.filter(([, setting]) => setting !== null)));
  }
  return { name: `${className} ${name}`, sample };
}

const three = (className: string, flavour: Flavour) => [0, 1, 2].map((at) => sampleOf(className, flavour, at, 1));

const holding = (className: string, aggregation: string, childClass: string, changes = {}) =>
  variant(className, `of ${childClass}`, (flavour) => ({ [aggregation]: three(childClass, flavour), ...changes }));

const YEARS = { plain: 1940, other: 2015, high: 9999, low: 100 };
const dateOf = (flavour: Flavour, day: number) => (flavour === "unset" ? undefined : new Date(YEARS[flavour], 0, day));

/** Every control, and then the children and the ways of setting a value that the samples leave out. */
export const MODEL_SUBJECTS: ModelSubject[] = [
  ...[...CONTROLS.filter(standsAlone), "qel.ui.unified.FileUploader"].map((name) => ({
    name,
    sample: (flavour: Flavour) => sampleOf(name, flavour),
  })),
  ...["Action", "Custom", "Display", "Feed", "GroupHeader", "Input", "Object"].map((kind) =>
    holding("qel.m.List", "items", `qel.m.${kind}ListItem`),
  ),
  holding("qel.m.P13nDialog", "panels", "qel.m.P13nColumnsPanel"),
  holding("qel.m.P13nDialog", "panels", "qel.m.P13nFilterPanel"),
  holding("qel.m.SegmentedButton", "buttons", "qel.m.Button", { items: null, selectedKey: null }),
  holding("qel.m.OverflowToolbar", "content", "qel.m.Button"),
  holding("qel.m.OverflowToolbar", "content", "qel.m.ToggleButton"),
  holding("qel.m.VBox", "items", "qel.m.RadioButton"),
  holding("qel.ui.layout.form.SimpleForm", "content", "qel.m.Input", { layout: "ResponsiveGridLayout" }),
  holding("qel.ui.layout.form.SimpleForm", "content", "qel.m.Label"),
  holding("qel.ui.unified.Menu", "items", "qel.ui.unified.MenuTextFieldItem"),
  variant("qel.m.Dialog", "with a begin and an end button", (flavour) => ({
    buttons: null,
    beginButton: sampleOf("qel.m.Button", flavour),
    endButton: sampleOf("qel.m.Button", flavour),
  })),
  variant("qel.m.Input", "with suggestion rows", (flavour) => ({
    suggestionItems: null,
    suggestionColumns: three("qel.m.Column", flavour),
    suggestionRows: three("qel.m.ColumnListItem", flavour),
  })),
  ...["qel.m.DatePicker", "qel.m.DateTimeInput"].map((className) =>
    variant(className, "by its date", (flavour) => ({ value: null, dateValue: dateOf(flavour, 5) })),
  ),
  variant("qel.m.DateRangeSelection", "by its dates", (flavour) => ({
    value: null,
    dateValue: dateOf(flavour, 5),
    secondDateValue: dateOf(flavour, flavour === "high" ? 1 : 7),
  })),
];

/** Stops the clock in each test, so that `settle` can run it. Complaints about the samples' odd values are not shown. */
export function useStage(): void {
  useFakeClock();
  beforeEach(() => {
    vi.setSystemTime(new Date(2015, 0, 15));
    logged("error");
    logged("warning");
  });
}

/** Renders, and runs what is timed to follow. */
export function settle(): void {
  flush();
  vi.advanceTimersByTime(1000);
  flush();
}

export const isPopup = (className: string) => /(Dialog|Popover|ActionSheet|Menu|Overlay)$/.test(className);

/** Gives a control the same room wherever it is shown. A popup becomes the holder's dependent. */
export function hold(control: Control): ScrollContainer {
  const place = isPopup(control.getMetadata().getName()) ? "dependents" : "content";
  return new ScrollContainer({ width: "600px", height: "400px", [place]: control });
}

export const heldBy = (holder: ScrollContainer): Control => holder.getContent()[0] ?? holder.getDependents()[0];

/** Opens the holder's control, if it is a popup or has a picker. */
export function open(holder: ScrollContainer): void {
  const control = heldBy(holder);
  if (isA(control, "qel.ui.unified.Menu")) control.open(false, holder, "begin top", "begin top", holder);
  else if (hasMethod(control, "openBy")) callMethod(control, "openBy", holder);
  else if (hasMethod(control, "open")) callMethod(control, "open");
  settle();
}

export type Show = (root: Control) => void;

/** Runs a trial in a box of its own. The roots that it shows there are destroyed afterwards. */
export function onStage<Result>(trial: (show: Show) => Result): Result {
  const box = document.body.appendChild(document.createElement("div"));
  const roots: Control[] = [];
  let area: ReturnType<Control["getUIArea"]> | undefined;
  try {
    return trial((root) => {
      roots.push(root.placeAt(box));
      area = root.getUIArea();
      settle();
    });
  } finally {
    for (const root of roots) root.destroy();
    area?.destroy();
    box.remove();
    settle();
  }
}
