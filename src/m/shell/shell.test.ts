import { describe, expect, it, vi } from "vitest";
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
    const app = shell.getApp()!.getDomRef();
    expect(shell.getDomRef("hdrRightTxt")).toHaveStyle({ display: "none" });

    shell.setTitle("<b>Orders</b>").setHeaderRightText("Kim");
    flush();
    expect(shell.getDomRef("hdr")).toHaveTextContent("<b>Orders</b>KimLogout");
    expect(shell.getDomRef("hdrRightTxt")!.style.display).toBe("");
    expect(shell.getApp()!.getDomRef()).toBe(app);
  });

  it("shows a logo only if there is one", () => {
    const shell = render(new Shell(), BOX);
    expect(shell.getDomRef("logo")).toBeNull();
    shell.setLogo("/www/resources/qel/ui/core/themes/base/img/1x1.gif");
    flush();
    expect(shell.getDomRef("logo")).toHaveAttribute("alt", "Logo");
  });

  it("logs out by mouse and keys", async () => {
    const logout = vi.fn();
    const shell = render(new Shell({ logout }), BOX);
    // The header shows in very tall windows only.
    shell.getDomRef()!.style.setProperty("--shell-header-height", "4rem");
    shell.$().find(".qelMShellHeaderRight").css("display", "block");

    await click(shell.getDomRef("content"));
    await click(shell.getDomRef("logout"));
    await keys("{Enter} ");
    expect(logout).toHaveBeenCalledTimes(3);
  });
});

it.each([
  ["App", () => new App()],
  ["Shell", () => new Shell()],
])("%s changes its background's opacity in place, within bounds", (name, create) => {
  const warnings = logged("warning");
  const container = render<App | Shell>(create(), BOX);
  const background = container.getDomRef("BG");
  container.setBackgroundOpacity(0).setBackgroundOpacity(1.5);
  flush();

  expect(background).toHaveStyle({ opacity: "0" });
  expect(container.getBackgroundOpacity()).toBe(0);
  expect(warnings).toEqual([
    `Invalid value 1.5 for ${name}.setBackgroundOpacity() ignored. Valid values are: floats between 0 and 1.`,
  ]);
});
