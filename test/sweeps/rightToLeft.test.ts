// The sweeps once more, on a page that reads from right to left.
import { expect, it } from "vitest";
import { getCore } from "../../src/kit/core";

getCore().getConfiguration().setRTL(true);

await import("./lifecycle.test");
await import("./hostileText.test");
await import("./accessibility.test");

it("has run with the mirrored style sheets", () => {
  const links = [...document.querySelectorAll<HTMLLinkElement>("link[id^=qel-ui-theme-]")];
  expect(new Set(links.map((link) => link.href.split("/").at(-1)))).toEqual(new Set(["library-RTL.css"]));
  expect(getComputedStyle(document.body).direction).toBe("rtl");
});
