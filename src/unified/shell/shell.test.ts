/*
 * Exercises the shell, its layout, head items and overlay in a real DOM with real pointer and key
 * input. Single tests cover the header's hiding, focus and closing of the curtain, the geometry,
 * and the count of open overlays that the library object shares. A parameterised block then runs
 * the same child operations on the four content areas, building the method names from the area's
 * name. Updates reach the DOM later, so tests either flush or poll before they look.
 */
import { describe, expect, it, vi } from "vitest";
import { next } from "../../../test/support/events";
import { boxOf, centreOf, click, keys, mouse } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import Button from "../../m/button/Button";
import VBox from "../../m/flexBox/VBox";
import Input from "../../m/input/Input";
import App from "../../m/navigation/App";
import Page from "../../m/page/Page";
import JSONModel from "../../model/json/JSONModel";
import library from "../library";
import Shell from "./Shell";
import ShellHeadItem from "./ShellHeadItem";
import ShellHeadUserItem from "./ShellHeadUserItem";
import ShellLayout from "./ShellLayout";
import ShellOverlay from "./ShellOverlay";

const BOX = "height: 300px";
const button = (text: string) => new Button({ text });
/**
 * Completes the class name on the shell's root: "HeadVisible" asks for qelUiUfdShellHeadVisible.
 */
const has = (shell: ShellLayout, state: string) => shell.$().hasClass(`qelUiUfdShell${state}`);

it("hides the header after the delay unless it has the focus, and brings it back for the pointer", async () => {
  const shell = render(new ShellLayout({ header: button("head") }), BOX);
  // Parks the pointer away from the top edge and the header, where a mouseover would show the
  // header and start its delay anew.
  await mouse.move(centreOf(shell));
  // Faked after the pointer move, which needs real time. The two functions are enough to step
  // through the delays.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const resized = vi.fn();
  window.addEventListener("resize", resized, { once: true });

  // The 3000 ms timer runs out during the 5000 ms below, finds the focus in the header and leaves
  // it in view without starting again.
  shell.setHeaderHiding(true).getHeader()!.focus();
  vi.advanceTimersByTime(5000);
  expect(has(shell, "HeadVisible")).toBe(true);
  shell.getHeader()!.getDomRef()!.blur();
  // The blur starts a new delay: the header hides at 3000 ms and the resize event follows 500 ms
  // later, which is exactly 3500.
  vi.advanceTimersByTime(3500);
  expect(has(shell, "HeadHidden")).toBe(true);
  expect(resized).toHaveBeenCalledOnce();

  vi.useRealTimers();
  // With a delay of 0 no timer starts, so the header cannot hide again before the check.
  shell._iHeaderHidingDelay = 0;
  await mouse.move(centreOf(shell.getDomRef("brand")));
  expect(has(shell, "HeadVisible")).toBe(true);
});

it("keeps the focus in header and curtain while the curtain is down, and closes it after the slide", async () => {
  const [item, inside] = [new ShellHeadItem({ icon: "qel-icon://home" }), button("inside")];
  const shell = render(new Shell({ headItems: [item], curtainContent: [inside], content: [button("behind")] }), BOX);
  shell.setShowCurtain(true);
  inside.focus();
  // Tab leaves the curtain's only button for the focus stop behind it, which looks in the header
  // first and so lands on the item, not on the button in the canvas.
  await keys("{Tab}");
  expect(document.activeElement).toBe(item.getDomRef());

  shell.setShowCurtain(false);
  // The closed state comes from a timer after the slide, so right after the call just the hidden
  // state is set.
  expect([has(shell, "CurtainHidden"), has(shell, "CurtainClosed")]).toEqual([true, false]);
  await expect.poll(() => has(shell, "CurtainClosed")).toBe(true);
  // The same timer callback clears the z-index before it adds the closed class, so this needs no
  // poll of its own.
  expect(shell.getDomRef("curt")!.style.zIndex).toBe("");
});

it("presses and updates head items without rendering the content again", async () => {
  const press = vi.fn();
  const [item, content] = [new ShellHeadItem({ icon: "qel-icon://home", press }), button("content")];
  const shell = render(new Shell({ headItems: [item], content: [content] }), BOX);
  // Kept to compare by identity at the end: a new rendering of the content would have put another
  // node in its place.
  const node = content.getDomRef();
  await click(item);
  item.setSelected(true);
  shell.setUser(new ShellHeadUserItem({ username: "Ada", press })).setSearchVisible(false);
  flush();
  // Enter reaches the item only if it kept the focus through the update of the header. The three
  // presses are the click on the item, this key and the click on the user.
  await keys("{Enter}");
  await click(shell.getUser());
  expect(press).toHaveBeenCalledTimes(3);
  expect(item.$().hasClass("qelUiUfdShellHeadItmSel")).toBe(true);
  expect(content.getDomRef()).toBe(node);
});

it("leaves an application the room below its header", () => {
  const app = new App({ pages: new Page({ title: "Orders" }) });
  const shell = render(new Shell({ content: [app] }), BOX);
  const { top, bottom } = app.getDomRef()!.getBoundingClientRect();
  const frame = shell.getDomRef()!.getBoundingClientRect();
  // The application starts 48 px below the top of the frame, where the header ends, and reaches
  // down to the frame's lower edge.
  expect([top - frame.top, bottom - frame.bottom]).toEqual([48, 0]);
});

it("puts the pane above the content on a phone, where they have no room side by side", () => {
  const [app, pane] = [new App({ pages: new Page({ title: "Orders" }) }), button("pane")];
  const shell = render(new Shell({ showPane: true, paneContent: [pane], content: [app] }), BOX);
  // Calls the handler directly, so the window keeps its size. The shell must be rendered by now,
  // because the handler does nothing without a DOM element.
  shell._handleMediaChange({ name: "Phone" });
  flush();
  const [frame, above, below] = [shell, shell._cont.getDomRef("pane"), app].map(boxOf);
  expect([above.width, below.width]).toEqual([frame.width, frame.width]);
  // The pane ends where the application begins, and the application fills the rest of the frame.
  expect([below.top, below.bottom]).toEqual([above.bottom, frame.bottom]);
});

it("binds and clones the children that its containers hold", () => {
  const shell = owned(new Shell({ curtainPaneContent: [button("pane")] })).setModel(new JSONModel(["a", "b"]));
  // The model's root is an array of two entries, so the template yields two buttons. The clone
  // must have both, plus the one button in its own curtain pane.
  shell.bindAggregation("paneContent", "/", owned(button("{}")));
  const clone = owned(shell.clone());
  expect([clone.getPaneContent().length, clone._curtCont.getSecondaryContent().length]).toEqual([2, 1]);
});

it("counts open overlays, which hold the header in view", async () => {
  const shell = render(new Shell({ headerHiding: true }), BOX);
  const overlay = owned(new ShellOverlay({ shell, content: [button("result")] }));
  // Hides the header at once in place of waiting for the delay, so that opening the overlay has
  // something to bring back.
  shell._doShowHeader(false);
  overlay.open();
  // The second call returns early because the overlay already counts as open, which keeps the
  // count at 1.
  overlay.open();
  expect([library._iNumberOfOpenedShellOverlays, has(shell, "HeadVisible")]).toEqual([1, true]);
  // The keys below must not be sent before the focus has moved into the overlay.
  await expect.poll(() => overlay.getDomRef()!.contains(document.activeElement)).toBe(true);

  const reached: unknown[] = [];
  for (const key of ["{Tab}", "{Tab}", "{Tab}", "{Shift>}{Tab}{/Shift}"]) {
    await keys(key);
    reached.push(document.activeElement);
  }
  // The overlay has two Tab stops, the close button and the content button. Three Tabs reach x, y
  // and x again, and Shift+Tab goes back to y, so the last two entries equal the first two.
  expect(reached.slice(2)).toEqual(reached.slice(0, 2));
  expect(reached[0]).not.toBe(reached[1]);
  // The listener comes first in the list, so it is attached before the key is sent and cannot miss
  // the event.
  await Promise.all([next(overlay, "closed"), keys("{Escape}")]);
  expect(library._iNumberOfOpenedShellOverlays).toBe(0);

  overlay.open();
  await Promise.all([next(overlay, "closed"), click(overlay.getDomRef("close"))]);
  overlay.open();
  overlay.close();
  // The overlay is still fading out here, so this call just notes that it should reopen. The
  // closed handler lowers the count, fires the event and opens again, which is why the count is 1
  // after the wait.
  overlay.open();
  await next(overlay, "closed");
  expect(library._iNumberOfOpenedShellOverlays).toBe(1);
  // Destroying an open overlay must lower the shared count too, or headers would stay in view for
  // good.
  overlay.destroy();
  expect(library._iNumberOfOpenedShellOverlays).toBe(0);
});

describe.each(["Content", "PaneContent", "CurtainContent", "CurtainPaneContent"] as const)("the %s", (area) => {
  // Brings the tested area into view. The curtain is lowered just for the two areas whose names
  // start with "Curtain".
  const OPEN = { showPane: true, showCurtain: area.startsWith("Curtain"), showCurtainPane: true };
  // Reads the DOM and not the aggregation, in document order: buttons a, b and c give "abc".
  // Buttons that are out of view count as well.
  const texts = (shell: ShellLayout) => Array.from(shell.$().find("button"), (node) => node.textContent).join("");

  it.each([() => new Shell(), () => new ShellLayout()])("shows each change of its children", async (create) => {
    const shell = render(create() as Shell, BOX);
    const [a, b, c] = ["a", "b", "c"].map((text) => owned(button(text)));
    const shows = (expected: string) => expect.poll(() => texts(shell)).toBe(expected);
    // Adds a and c first, so that inserting b at index 1 has to put it between them.
    shell[`add${area}`](a)[`add${area}`](c)[`insert${area}`](b, 1);
    expect([shell[`get${area}`](), shell[`indexOf${area}`](c)]).toEqual([[a, b, c], 2]);
    await shows("abc");
    expect(shell[`remove${area}`](b.getId())).toBe(b);
    await shows("ac");
    expect(shell[`removeAll${area}`]()).toEqual([a, c]);
    await shows("");
    // Removing hands the children back alive, so c can be used again. The destroy call further
    // down ends its life.
    shell[`add${area}`](c);
    await shows("c");
    shell[`destroy${area}`]();
    expect([c.bIsDestroyed, texts(shell)]).toEqual([true, ""]);
  });

  it.each(["Content", "PaneContent", "CurtainContent"] as const)(
    "takes a field from a layout in the %s, and gives it back, while the user types",
    async (from) => {
      const field = new Input();
      const layout = new VBox({ items: [field] });
      // The curtain is down in each case here, because the layout that first holds the field may
      // be in it even if the target area is not.
      const shell = render(new Shell({ ...OPEN, showCurtain: true })[`add${from}`](layout), BOX);
      field.focus();
      // Adding the field to a new parent takes it from the former one. The first move goes from
      // the layout to the area, the second back.
      for (const move of [() => shell[`add${area}`](field), () => layout.addItem(field)]) {
        await keys("a");
        const former = field.getDomRef();
        move();
        // Waits for a new element: null means the field is out of the DOM, and the former node
        // means it has not been rendered again yet.
        await expect.poll(() => ![null, former].includes(field.getDomRef())).toBe(true);
        // Exactly one input may be left, and it must have the focus, so neither a stale copy nor a
        // lost focus passes.
        await expect.poll(() => shell.$().find("input").get()).toEqual([document.activeElement]);
      }
      // One "a" is typed before each move, so "aa" shows that the first survived being rendered
      // elsewhere.
      expect(field.$("inner").val()).toBe("aa");
    },
  );
});
