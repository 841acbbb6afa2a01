/*
 * Checks the shell on a real page: its layout by measured pixels, its changes in place by
 * comparing DOM nodes before and after, and its logout by counting events. Most cases render into
 * a box of fixed size. The one about wide windows boots a frame of its own, as the layout there
 * depends on the window's width. The last case compares the shell with `App`, which treats the
 * same opacity differently.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click, keys } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import App from "../navigation/App";
import Shell from "./Shell";

const BOX = "position: relative; width: 400px; height: 300px";

describe("Shell", () => {
  it("sizes the application's area itself", () => {
    const app = new App();
    const shell = render(new Shell({ app }), BOX);
    expect(shell.getDomRef("content")!.style.height).toBe("");
    expect(app.$().height()).toBe(296);
  });

  it("changes its texts without rendering the application again", () => {
    const shell = render(new Shell({ app: new App() }), BOX);
    // Keeps the application's node. If it is still the same one after the flush, the application
    // was not rendered again.
    const app = shell.getApp()!.getDomRef();
    expect(shell.getDomRef("hdrRightTxt")).toHaveStyle({ display: "none" });

    shell.setTitle("<b>Orders</b>").setHeaderRightText("Kim");
    flush();
    // The tags appear as characters, so the title was set as text. Title, name and link follow
    // each other without spaces.
    expect(shell.getDomRef("hdr")).toHaveTextContent("<b>Orders</b>KimLogout");
    expect(shell.getDomRef("hdrRightTxt")!.style.display).toBe("");
    expect(shell.getApp()!.getDomRef()).toBe(app);
  });

  it("shows a logo only if there is one", () => {
    const shell = render(new Shell(), BOX);
    // Holds only while the theme in use names no logo, since the renderer falls back to that one.
    expect(shell.getDomRef("logo")).toBeNull();
    shell.setLogo("/www/resources/qel/ui/core/themes/base/img/1x1.gif");
    flush();
    expect(shell.getDomRef("logo")).toHaveAttribute("alt", "Logo");
  });

  it("keeps the application to a column of a wide window, with the logo beside it", async () => {
    const { load } = await bootFrame({ width: 1500, config: { libs: "qel.m" } });
    const logo = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='200' height='100'/>";
    const shell = new (load("qel/m/Shell"))({ logo, app: new (load("qel/m/App"))() }).placeAt("content");
    const boxOf = (part: string) => shell.getDomRef(part)?.getBoundingClientRect();
    // The column is centred: 110 + 1280 + 110 = 1500.
    await expect.poll(() => boxOf("content")).toMatchObject({ left: 110, width: 1280 });
    // The logo ends at 20 + 80 = 100, which is left of the column's start at 110.
    await expect.poll(() => boxOf("logo")).toMatchObject({ left: 20, width: 80 });

    shell.setAppWidthLimited(false);
    // The application now takes the whole width. The logo stays in the document, but no room is
    // left for it.
    await expect.poll(() => [boxOf("content")?.width, boxOf("logo")?.width]).toEqual([1500, 0]);
  });

  it("logs out by mouse and keys", async () => {
    const logout = vi.fn();
    const shell = render(new Shell({ logout }), BOX);
    // The header shows in very tall windows only.
    shell.getDomRef()!.style.setProperty("--shell-header-height", "4rem");
    shell.$().find(".qelMShellHeaderRight").css("display", "block");

    await click(shell.getDomRef("content"));
    await click(shell.getDomRef("logout"));
    // The click before has focused the link, so Enter and the space go to it. With that click they
    // make three logouts; the click on the content adds none.
    await keys("{Enter} ");
    expect(logout).toHaveBeenCalledTimes(3);
  });
});

it("changes the opacity of the background in place, where an app refuses more than 1 and a shell takes it for 1", () => {
  const warnings = logged("warning");
  const opacities = [new App(), new Shell()].map((container: App | Shell) => {
    const background = render(container, BOX).getDomRef("BG")!;
    // Starting from 0 tells the two apart: the app refuses 1.5 and stays at 0, while the shell
    // ends at 1. Starting from 1, both would end at 1.
    container.setBackgroundOpacity(0).setBackgroundOpacity(1.5);
    flush();
    expect(container.getDomRef("BG")).toBe(background);
    return getComputedStyle(background).opacity;
  });
  expect(opacities).toEqual(["0", "1"]);
  expect(warnings).toEqual([expect.stringContaining("Invalid value 1.5 for App.setBackgroundOpacity() ignored.")]);
});
