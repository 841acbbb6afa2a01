/*
 * Checks when a link fires its press, when it navigates, and how its DOM follows its settings.
 * Tests that follow a real destination boot a separate frame and read that frame's location. The
 * others render into the shared stage and inspect the link's element directly.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame, type FrameOptions } from "../../../test/support/frame";
import { click, keys, tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Link from "./Link";

type Settings = SettingsOf<"qel.m.Link">;

/** A link in a page of its own, which it may navigate. */
async function linkInFrame(settings: Settings, options?: FrameOptions) {
  const frame = await bootFrame(options);
  const press = vi.fn();
  // The class comes from the frame's own loader; the imported one serves the stage tests. Settings
  // are spread last, so a case can override any default.
  const link = new (frame.load("qel/m/Link"))({ text: "Go", href: "#there", press, ...settings }).placeAt("content");
  frame.core.applyChanges();
  link.focus();
  return { link, press, location: frame.window.location };
}

describe.each<[string, FrameOptions, (link: Link) => Promise<void>]>([
  ["a click", {}, click],
  ["Enter", {}, () => keys("{Enter}")],
  ["Space", {}, () => keys("{Space}")],
  ["a tap", { device: "phone" }, tap],
  ["Enter on a touch device", { device: "phone" }, () => keys("{Enter}")],
])("%s", (_, options, activate) => {
  it("fires once, and navigates unless the link is disabled or a listener objects", async () => {
    const { link, press, location } = await linkInFrame({ enabled: false }, options);
    await activate(link);
    expect(press).not.toHaveBeenCalled();

    // This listener objects to one press only, so the third activation may navigate.
    link.setEnabled(true).attachEventOnce("press", (event) => event.preventDefault());
    await activate(link);
    // The mock is never cleared, so counts add up: 0 while disabled, 1 when prevented, 2 after
    // navigating.
    expect([press.mock.calls.length, location.hash]).toEqual([1, ""]);

    await activate(link);
    expect([press.mock.calls.length, location.hash]).toEqual([2, "#there"]);
  });
});

it("opens no window without a destination, and keeps its Enter key when the destination is unset", async () => {
  const press = vi.fn();
  const link = render(new Link({ text: "Go", target: "_blank", press }));
  // `dispatchEvent` returns false when a handler cancelled the event, which keeps `_blank` from
  // taking effect.
  expect(link.getDomRef()!.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true }))).toBe(false);
  // Browsers do not activate an anchor without `href` on Enter, so the second press must come from
  // the link's own key handling.
  link.setHref(null).focus();
  await keys("{Enter}");
  expect([link.$().attr("href"), press.mock.calls.length]).toEqual([undefined, 2]);
});

// URL parsing drops the leading space and the tab and ignores case, so the first value is still a
// script URL.
it.each([" JaVa\tScript:alert(1)", "vbscript:x", "data:text/html,x"])("takes %j for no destination", (href) => {
  for (const link of [render(new Link({ href })), render(new Link({ href: "#a" })).setHref(href)]) {
    expect([link.getHref(), link.$().attr("href"), link.$().attr("aria-haspopup")]).toEqual([
      href,
      "javascript:;",
      "true",
    ]);
  }
});

it("changes in place to what a rendering would write", () => {
  const link = render(new Link({ text: "Go" }));
  const snapshot = () => {
    const node = link.getDomRef()!;
    const attributes = Object.fromEntries([...node.attributes].map(({ name, value }) => [name, value]));
    // Class order may differ between toggling and rendering, so the names are sorted.
    return { ...attributes, class: [...node.classList].sort(), style: node.style.cssText, content: node.innerHTML };
  };
  const changes: Settings[] = [
    { emphasized: true, subtle: true, text: "<b>", wrapping: true, width: "5rem", href: "#a", target: "_top" },
    { subtle: true, enabled: false },
    { enabled: true, emphasized: false, subtle: false, wrapping: false, width: "", target: "" },
    { href: "" },
  ];
  for (const change of changes) {
    const node = link.getDomRef();
    link.applySettings(change);
    flush();
    // The same node shows that no rerendering replaced it; the forced one below supplies the
    // reference.
    expect(link.getDomRef()).toBe(node);
    const changed = snapshot();
    link.rerender();
    expect(changed).toEqual(snapshot());
  }
});

it("announces its looks by hidden texts", () => {
  const link = render(new Link({ subtle: true, emphasized: true }));
  expect([...link.$().children("label.qelUiHidden")].map((node) => node.textContent)).toEqual(["Emphasized", "Subtle"]);
});
