// The ways on which a scene can come before the user's eyes.

import { isA } from "../../src/base/classes";
import Control from "../../src/core/Control";
import Dialog from "../../src/m/dialog/Dialog";
import Token from "../../src/m/token/Token";
import StandardTile from "../../src/m/tile/StandardTile";
import { runTimers, settle } from "./clock";
import { Holder, type Stage } from "./stage";

export type Way = (stage: Stage) => Promise<unknown>;

/**
 * Serves both a first showing and a move: in moveToSibling the controls still belong to the source
 * holder when they are added here. Timers run only after the last control has been added.
 */
function putInto(parent: Holder | Dialog, { controls }: Stage): Promise<void> {
  for (const control of controls) parent.addContent(control);
  return runTimers();
}

/** Shows the scene in a holder inside the root, and returns that holder. */
async function show(stage: Stage): Promise<Holder> {
  const holder = new Holder();
  stage.root.addContent(holder);
  await putInto(holder, stage);
  return holder;
}

/** Of two siblings, the one that is invalidated first is rendered first. */
function moveToSibling(isTargetFirst: boolean): Way {
  return async (stage) => {
    // Both holders are on the page and settled before either is invalidated, so that the order of
    // rendering depends on the invalidation below and not on work left over from showing them.
    const source = await show(stage);
    // It stands later in the page, so that an id which is there twice leads to the old node.
    const target = new Holder();
    stage.root.addContent(target);
    await settle();
    // Nothing is awaited between this and the adding of the controls, so the chosen holder is
    // already invalidated when the move begins.
    (isTargetFirst ? target : source).invalidate();
    await putInto(target, stage);
  };
}

/**
 * As a direct way this gets controls that were not shown before; as a detour it runs after show,
 * and the dialog takes them over from their holder.
 */
function openInDialog(stage: Stage): Promise<void> {
  const dialog = new Dialog({ stretch: true, showHeader: false, horizontalScrolling: false, content: stage.controls });
  stage.root.addDependent(dialog);
  dialog.open();
  return runTimers();
}

/**
 * The first run of the timers lets the page react to the hiding before the work starts. The second
 * lets whatever the work has scheduled run while the box still has no size; without it, that would
 * happen only after the box is visible again, and the detour would equal the direct way.
 */
async function whileHidden({ box }: Stage, work: () => unknown): Promise<void> {
  box.style.display = "none";
  await runTimers();
  await work();
  await runTimers();
  box.style.display = "";
  await settle();
}

/**
 * An empty width removes the inline style, so the box returns to its normal width. The event is
 * sent by hand, because a change to one element's style does not make the window fire it.
 */
function resize({ box }: Stage, width: string): void {
  box.style.width = width;
  dispatchEvent(new Event("resize"));
}

/** Changes that make a control measure or place something. */
function change(control: Control): void {
  // The first matching class decides, so a control gets at most one change. The new values are
  // meant to differ visibly from the old: a slider with a maximum of 100 goes to 25. For an empty
  // carousel or bar, at(-1) yields undefined, which is passed on.
  if (isA(control, "qel.m.Carousel")) control.setActivePage(control.getPages().at(-1));
  else if (isA(control, "qel.m.IconTabBar")) control.setSelectedKey(control.getItems().at(-1)?.getId());
  else if (isA(control, "qel.m.SegmentedButton")) control.setSelectedButton(control.getButtons().at(-1));
  else if (isA(control, "qel.m.Slider")) control.setValue(control.getMax() / 4);
  else if (isA(control, "qel.m.Switch")) control.setState(!control.getState());
  else if (isA(control, "qel.m.ProgressIndicator")) control.setPercentValue(15);
  else if (isA(control, "qel.m.Panel")) control.setExpanded(!control.getExpanded());
  else if (isA(control, "qel.m.Tokenizer")) control.addToken(new Token({ text: "One more" }));
  else if (isA(control, "qel.m.TileContainer")) control.addTile(new StandardTile({ title: "One more" }));
  else if (isA(control, "qel.m.Page") || isA(control, "qel.m.ObjectHeader")) control.setTitle("A title of more words");
  else if (isA(control, "qel.m.Button") || isA(control, "qel.m.Text")) control.setText(`${control.getText()} and more`);
}

/**
 * Controls without a DOM node are skipped. Hiding the box with a style leaves the nodes in place,
 * so the direct way and the detour pass the same test here.
 */
function changeAll({ root }: Stage): void {
  for (const each of root.findAggregatedObjects(true)) if (each instanceof Control && each.getDomRef()) change(each);
}

/**
 * The step may be synchronous or return a promise, as await takes both. The timers run once more
 * at the end, so that a synchronous step such as changeAll is also followed through.
 */
const afterShowing =
  (then: (stage: Stage) => unknown): Way =>
  async (stage) => {
    await show(stage);
    await then(stage);
    await runTimers();
  };

/**
 * The width is reduced before the first showing, so the controls take their first measurements in
 * the narrow box and the step that follows widens it.
 */
const afterShowingNarrow =
  (then: (stage: Stage) => unknown): Way =>
  (stage) => {
    resize(stage, "60%");
    return afterShowing(then)(stage);
  };

/** Each detour must end as the direct way does. */
export const JOURNEYS: { direct: Way; detours: Record<string, Way> }[] = [
  {
    direct: show,
    detours: {
      "moved to a parent that renders earlier": moveToSibling(true),
      "moved to a parent that renders later": moveToSibling(false),
      "first rendered hidden": (stage) => whileHidden(stage, () => show(stage)),
      "rendered again while hidden": afterShowing((stage) => whileHidden(stage, () => stage.root.invalidate())),
    },
  },
  {
    direct: afterShowingNarrow((stage) => resize(stage, "")),
    detours: {
      "resized while hidden": afterShowingNarrow((stage) => whileHidden(stage, () => resize(stage, ""))),
    },
  },
  {
    direct: afterShowing(changeAll),
    detours: { "changed while hidden": afterShowing((stage) => whileHidden(stage, () => changeAll(stage))) },
  },
  {
    direct: openInDialog,
    detours: { "moved to a dialog that opens at once": afterShowing(openInDialog) },
  },
];
