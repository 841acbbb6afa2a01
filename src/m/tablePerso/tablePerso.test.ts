/*
 * Drives the column personalisation in a real DOM, first the dialog alone and then the controller
 * that applies and stores its result. The helpers open a dialog, wait for its events, and boil its
 * list down to one string, so that an expectation shows order, ticks and selection together. The
 * controller's tests go on to compare the table's header line, with a store kept in memory as the
 * persistence service. Rendering is delayed, so the helpers flush before they read.
 */
import { describe, expect, it, vi } from "vitest";
import { next } from "../../../test/support/events";
import { click, keys, nodeOf } from "../../../test/support/input";
import { eventsOf } from "../../../test/support/popups";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Device from "../../kit/Device";
import { Deferred } from "../../platform/dom";
import ObjectStatus from "../object/ObjectStatus";
import Column from "../table/Column";
import { column, picture, row, table } from "../table/fixtures/tables";
import TablePersoController, { type PersoService } from "./TablePersoController";
import TablePersoDialog from "./TablePersoDialog";
import TablePersoProvider, { type PersoBundle } from "./TablePersoProvider";

const abc = () => table({ columns: [column("A"), column("B"), column("C")], items: [row(["a", "b", "c"])] });

/**
 * The settings are spread last, so a test can replace the table. The dialog is handed over only
 * after "afterOpen" and a flush, when its rows can be read and clicked.
 */
async function open(settings: SettingsOf<"qel.m.TablePersoDialog"> = {}): Promise<TablePersoDialog> {
  const perso = owned(new TablePersoDialog({ persoDialogFor: abc(), ...settings }));
  perso.open();
  await next(perso._oParts.dialog, "afterOpen");
  flush();
  return perso;
}

/** The rows as the user sees them: a ticked one in capitals, the selected one in brackets. */
function listed({ _oParts: { list } }: TablePersoDialog): string {
  flush();
  const describeRow = (node: HTMLElement) => {
    // A row without an unticked box keeps its case, which holds for group headings and the "No
    // columns found" row as well. Captions in these tests therefore need a capital letter, or an
    // unticked row would look like a ticked one.
    const text = node.querySelector("[aria-checked=false]") ? node.textContent.toLowerCase() : node.textContent;
    return node.classList.contains("qelMLIBSelected") ? `[${text}]` : text;
  };
  return Array.from(list.$("listUl").children(), describeRow).join(" ");
}

/**
 * Counts the boxes inside the list only, so the select-all box does not shift the index. The
 * position is the current one, after any moves.
 */
const boxOf = (perso: TablePersoDialog, index: number) => perso._oParts.list.$().find(".qelMCb").get(index);
const arrowsOf = ({ _oParts: parts }: TablePersoDialog) => [parts.upButton.getEnabled(), parts.downButton.getEnabled()];

async function leave(perso: TablePersoDialog, button: "getBeginButton" | "getEndButton"): Promise<void> {
  // Listens before the click, so that the event cannot be missed while the click is awaited.
  const closed = next(perso._oParts.dialog, "afterClose");
  await click(perso._oParts.dialog[button]());
  await closed;
}

describe("the personalisation dialog", () => {
  it("answers once, whatever is pressed while it closes", async () => {
    const [confirm, cancel] = [vi.fn(), vi.fn()];
    const { dialog } = (await open({ confirm, cancel }))._oParts;
    // All three presses come before the dialog has finished closing. The first one decides, so the
    // second confirm and the late cancel must have no effect.
    for (const button of [dialog.getBeginButton(), dialog.getBeginButton(), dialog.getEndButton()]) button?.firePress();
    await next(dialog, "afterClose");
    expect([confirm.mock.calls.length, cancel.mock.calls.length]).toEqual([1, 0]);
  });

  it("names a column as the provider does, or by its header's text or title, or by its id", async () => {
    const warnings = logged("warning");
    const columns = [
      column("A"),
      column("B", { visible: false }),
      new Column({ header: new ObjectStatus({ title: "C" }) }),
    ];
    // The braces show that a provider's caption is taken literally and not as a binding. For the
    // other columns null leads on to the header's text (B), its title (C) and at last the column's
    // id (Bare), which is the one case that logs a warning.
    const persoService = { getCaption: (one: Column) => (one === columns[0] ? "{Own}" : null) };
    const perso = await open({ persoDialogFor: table({ columns: [...columns, new Column("Bare")] }), persoService });
    expect(listed(perso)).toBe("[{Own}] b C Bare");
    expect(warnings).toEqual([expect.stringContaining("Column#Bare")]);
    expect(boxOf(perso, 0)?.parentElement?.nextElementSibling).toHaveClass("qelMILILabel");
  });

  it("keeps the select-all box and the columns' boxes in step", async () => {
    const perso = await open({ showSelectAll: true });
    const { selectAllCheckBox } = perso._oParts;
    await click(boxOf(perso, 1));
    // Unticking one column is enough to clear the select-all box, while the selection stays on A.
    expect([listed(perso), selectAllCheckBox.getSelected()]).toEqual(["[A] b C", false]);
    expect(boxOf(perso, 1)).toHaveFocus();
    await click(selectAllCheckBox);
    expect(listed(perso)).toBe("[A] B C");
    // With all columns ticked the same box now unticks them all. The selection is independent of
    // the ticks and remains on A.
    await click(selectAllCheckBox);
    expect(listed(perso)).toBe("[a] b c");
  });

  it("moves the selected column, hands the focus on at the end, and resets", async () => {
    const perso = await open({ showResetAll: true });
    expect(arrowsOf(perso)).toEqual([false, true]);
    // Unticks A first, to show that a column takes its tick along when it moves.
    await click(boxOf(perso, 0));
    await click(perso._oParts.downButton);
    expect([listed(perso), ...arrowsOf(perso)]).toEqual(["B [a] C", true, true]);
    // The focus is still on the down button, so Enter moves A once more, from the second place to
    // the last. That disables the button, and the focus has to go to the up button to stay within
    // reach of the keyboard.
    await keys("{Enter}");
    expect([listed(perso), ...arrowsOf(perso)]).toEqual(["B C [a]", true, false]);
    expect(perso._oParts.upButton.getDomRef()).toHaveFocus();
    expect(perso.retrievePersonalizations().aColumns.map(({ text, order }) => text + order)).toEqual([
      "B0",
      "C1",
      "A2",
    ]);

    // Order and ticks go back to the start, but the selection stays with its column. A is first
    // again, so the arrows swap their states.
    await click(perso._oParts.resetButton);
    expect([listed(perso), ...arrowsOf(perso)]).toEqual(["[A] B C", false, true]);
  });

  it("lists groups, within which columns move", async () => {
    // Only B has the initial order 1, so the groups are X with A and C, and Y with B.
    const getGroup = (one: Column) => (one.getInitialOrder() === 1 ? "Y" : "X");
    const perso = await open({ hasGrouping: true, persoService: { getGroup } });
    expect(listed(perso)).toBe("X [A] C Y B");
    await click(perso._oParts.downButton);
    // The first press took A past C. Now A is last in X, and this press must not carry it over
    // into Y.
    await click(perso._oParts.downButton);
    expect(listed(perso)).toBe("X C [A] Y B");
  });

  it("searches after a pause in typing, and at once when the field is emptied", async () => {
    const perso = await open({ showSelectAll: true });
    const { searchField, selectAllToolbar } = perso._oParts;
    searchField.focus();
    await keys("b");
    // Checked without waiting: the arrows are off as soon as something is typed. The poll below
    // then waits out the pause before the search.
    expect(arrowsOf(perso)).toEqual([false, false]);
    await expect.poll(() => listed(perso)).toBe("B");
    expect(selectAllToolbar.getDomRef()).toBeNull();
    // Enter searches for "bx" without the pause, so the list can be read at once.
    await keys("x{Enter}");
    expect(listed(perso)).toBe("No columns found");

    // Two steps back take "bx" to "b" and then to nothing. The empty field brings back the full
    // list without a poll, and the focus must survive that.
    await keys("{Backspace}{Backspace}");
    expect([listed(perso), ...arrowsOf(perso)]).toEqual(["[A] B C", false, true]);
    expect(selectAllToolbar.getDomRef()).toBeVisible();
    expect(searchField.getFocusDomRef()).toHaveFocus();
  });

  it("answers once however it is left, and is then ready to open as at first", async () => {
    const detached = vi.spyOn(Device.resize, "detachHandler");
    const perso = await open();
    const answers = eventsOf(perso, "confirm", "cancel");
    // Leaves a search behind on purpose, which the next opening must have cleared.
    perso._oParts.searchField.setValue("b").fireSearch();
    await leave(perso, "getBeginButton");
    expect(perso._oParts.selectAllToolbar.getVisible()).toBe(false);

    perso.open();
    await next(perso._oParts.dialog, "afterOpen");
    expect(listed(perso)).toBe("[A] B C");
    // Forgets the calls of the first round, so that the last expectation speaks for closing by
    // Escape alone.
    detached.mockClear();
    await keys("{Escape}");
    await expect.poll(() => answers).toEqual(["confirm", "cancel"]);
    expect(detached).toHaveBeenCalledWith(expect.anything(), perso);
  });

  it("lists any number of columns, which scroll below the select-all toolbar", async () => {
    const columns = Array.from({ length: 120 }, (_, index) => column(`C${index}`));
    const { _oParts: parts } = await open({ persoDialogFor: table({ columns }), showSelectAll: true });
    const bottomOf = (node: Element | null) => Math.round(nodeOf(node).getBoundingClientRect().bottom);
    expect(parts.list.getItems()).toHaveLength(120);
    // The scrolling area has to end where the dialog's content ends. If the toolbar's height were
    // not allowed for, the last columns would lie below the edge.
    expect(bottomOf(parts.scrollContainer.getDomRef())).toBe(bottomOf(parts.dialog.getDomRef("cont")));
  });
});

describe("the personalisation controller", () => {
  // The closure's string is the whole store. Passing bundles through JSON gives each reader a
  // fresh copy, and "null" stands for nothing stored yet. Reading answers with a deferred that is
  // already resolved, which lets the tests look at the header right after `start`.
  function storeOf(json = "null"): PersoService {
    return {
      getPersData: () => Deferred<PersoBundle>().resolve(JSON.parse(json)),
      setPersData: async (bundle) => void (json = JSON.stringify(bundle)),
    };
  }

  function start(persoService: PersoService, shown = abc()) {
    const controller = owned(new TablePersoController({ table: shown, persoService })).activate();
    const header = () => (flush(), picture(shown)[0]);
    render(shown);
    return { controller, header };
  }

  async function edit(controller: TablePersoController): Promise<TablePersoDialog> {
    const perso = controller.openDialog().getTablePersoDialog();
    await next(perso._oParts.dialog, "afterOpen");
    flush();
    return perso;
  }

  it("resets a column that the table got after the activation", async () => {
    const shown = abc();
    const { controller, header } = start(storeOf(), shown);
    shown.addColumn(column("D"));
    // The bundle makes its column first and hidden. Reset and confirm must undo both and put D,
    // which was not there at activation, back at the end.
    controller.applyPersonalizations({ aColumns: [{ id: "#3", order: 0, visible: false }] });
    const perso = await edit(controller);
    await click(perso._oParts.resetButton);
    await leave(perso, "getBeginButton");
    expect(header()).toBe("A|B|C|D");
  });

  it("applies and stores what is confirmed, restores it for a new table, and resets to the application's columns", async () => {
    const store = storeOf();
    const first = start(store);
    const done = eventsOf(first.controller, "personalizationsDone");
    const perso = await edit(first.controller);
    await click(perso._oParts.downButton);
    // The list now reads B, A, C, so index 2 is C. Hiding it leaves "B|A".
    await click(boxOf(perso, 2));
    await leave(perso, "getBeginButton");
    expect([first.header(), ...done]).toEqual(["B|A", "personalizationsDone"]);

    const second = start(store);
    expect(second.header()).toBe("B|A");
    const again = await edit(second.controller);
    await click(again._oParts.resetButton);
    // The dialog opened with B in the first row and thus selected, and the selection stays on B
    // when the reset moves it to second place. Cancelling afterwards leaves the table at "B|A".
    expect(listed(again)).toBe("A [B] C");
    await leave(again, "getEndButton");
    expect(second.header()).toBe("B|A");
  });

  it.each([
    ['{"aColumns":[{"id":"gone","order":0},null,{"id":"second","order":1,"visible":true}]}', "B|A"],
    ['{"aColumns":"broken"}', "A"],
  ])("makes the best of the bundle %s", (json, expected) => {
    // The stored id "second" has to find the column although its full id has a view's prefix. The
    // unknown id and the null entry are passed over, and A, which the bundle does not mention,
    // comes after B. In the second case `aColumns` is no array, so B stays hidden.
    const columns = [column("A"), column("B", { id: "__view7--second", visible: false })];
    expect(start(storeOf(json), table({ columns })).header()).toBe(expected);
  });

  it("lets no late answer undo the user's choice, and reports no success when storing fails", async () => {
    const errors = logged("error");
    const reading = Deferred<PersoBundle | null>();
    const { controller, header } = start({
      getPersData: () => reading,
      setPersData: () => Promise.reject(new Error()),
    });
    const done = eventsOf(controller, "personalizationsDone");
    const perso = await edit(controller);
    await click(boxOf(perso, 0));
    await leave(perso, "getBeginButton");
    // The stored data arrives only after the user has confirmed, and must not bring A back. The
    // expected array has no second entry because a failed save fires no "personalizationsDone".
    void reading.resolve(null);
    expect([header(), ...done]).toEqual(["B|C"]);
    expect(errors).toEqual([expect.stringContaining("could not be stored")]);
  });

  it("gets along with the abstract provider, which warns of itself", () => {
    const warnings = logged("warning");
    expect(start(new TablePersoProvider()).header()).toBe("A|B|C");
    expect(warnings).toEqual([expect.stringContaining("abstract base class")]);
  });
});
