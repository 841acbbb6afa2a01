/*
 * Covers the image from its markup through presses to the choice of density variants. The density
 * cases replace devicePixelRatio, first to compare computed addresses and then to load real
 * fixtures, where the control has to recover from a variant that does not exist.
 */
import { describe, expect, it, vi } from "vitest";
import { picture } from "../../../test/gallery/pictures";
import { keys, mouse } from "../../../test/support/input";
import { owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Image from "./Image";

const FIXTURES = "/files/src/m/image/fixtures";

const atDensity = (ratio: number) => vi.spyOn(window, "devicePixelRatio", "get").mockReturnValue(ratio);

// Each selector also rules out what must be absent: the decorative image ignores its alt text, and
// a map name gets its "#" only if it lacks one.
it.each<[SettingsOf<"qel.m.Image">, string]>([
  [{ alt: "unused" }, "[class=qelMImg][role=presentation][alt=''][tabindex='-1']:not([style])"],
  [{ useMap: "rooms" }, ".qelMImgFocusable[usemap='#rooms'][tabindex='0']:not([role], [alt])"],
  [{ useMap: "#rooms", alt: "Plan" }, "[usemap='#rooms'][alt=Plan]"],
  [{ decorative: false, tooltip: "Hill" }, ".qelMImgFocusable[alt=Hill][title=Hill]"],
  [{ tap: () => {}, width: "2rem", height: "1rem" }, ".qelMPointer[style='width:2rem;height:1rem']"],
])("renders %j", (settings, selector) => {
  expect(render(new Image(settings)).$().is(selector)).toBe(true);
});

it("is pressed by mouse and keys, and shows the active picture while it is held", async () => {
  const press = vi.fn();
  const image = render(new Image({ src: picture(0), activeSrc: picture(100), decorative: false, press }));
  await mouse.down(image);
  expect(image.$().attr("src")).toBe(picture(100));
  await mouse.up();
  expect(image.$().attr("src")).toBe(picture(0));
  await keys("{Enter}{Space}");
  // One press comes from the mouse, one from Enter and one from Space.
  expect(press).toHaveBeenCalledTimes(3);
});

describe("pixel density", () => {
  it.each([
    [1, "a.png", "a.png"],
    [1.25, "img/a.b.png", "img/a.b@1.5.png"],
    [3, "https://example.org/a.png?v=1.2#x", "https://example.org/a@2.png?v=1.2#x"],
    [2, "https://example.org", "https://example.org"],
    [2, "../v1.0/photo?as=a.png", "../v1.0/photo?as=a.png"],
    [2, "data:image/svg+xml,a.b", "data:image/svg+xml,a.b"],
  ])("at %d turns %s into %s", (ratio, src, variant) => {
    atDensity(ratio);
    const image = owned(new Image({ src }));
    expect(image._getDensityAwareSrc()).toBe(variant);
    expect(image.setDensityAware(false)._getDensityAwareSrc()).toBe(src);
  });

  it("shows a variant as dense, and falls back for good where there is none", async () => {
    atDensity(2);
    const image = render(new Image({ src: `${FIXTURES}/dot.svg` }));
    // The hook is looked up on the image at each load event, so replacing it after rendering still
    // works.
    const onload = (image.onload = vi.fn());
    await expect.poll(() => onload).toHaveBeenCalledOnce();
    expect(image.$().attr("srcset")).toMatch(/dot@2\.svg 2x$/);

    image.setSrc(`${FIXTURES}/plain.svg`);
    // The failed variant calls no onload, so the second call comes from the plain picture that
    // replaces it.
    await expect.poll(() => onload).toHaveBeenCalledTimes(2);
    expect(image.$().width()).toBe(10);
    // The missing variant is remembered, so rendering again writes the plain source at once.
    image.rerender();
    expect(image.$().is("[src$='plain.svg']:not([srcset])")).toBe(true);
  });
});
