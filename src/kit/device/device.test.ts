/*
 * Exercises the device module by direct calls and inside frames. Plain calls cover the parsing of
 * user agents, while boot loads the module into a frame and returns it with helpers that read the
 * root element's classes and resize the frame. Range classes are written from timers, so tests
 * poll for them or run fake timers. Expectations that follow a resize without polling check that
 * an event came at once.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame, type FrameOptions, type FrameWindow } from "../../../test/support/frame";
import Device, { type MediaRange } from "../Device";
import { syncGetText } from "../http";
import { getObject } from "../objects";
import { detectOs } from "./os";

const DEVICE_SCRIPT = "/www/resources/qel/ui/Device.js";
const OLD_ANDROID =
  "Mozilla/5.0 (Linux; U; Android 4.0.3; ko-kr) AppleWebkit/534.30 (KHTML, like Gecko) Version/4.0 Mobile Safari/534.30";
/**
 * Has no Mobile token, so a true mobile flag for it comes from the system detection, not from the
 * user agent.
 */
const IPAD = "Mozilla/5.0 (iPad; CPU OS 7_1 like Mac OS X) AppleWebKit/537.51 (KHTML) Version/7.0 Safari/9537.53";

async function boot(options: FrameOptions) {
  const frame = await bootFrame(options);
  const root = frame.document.documentElement;
  return {
    ...frame,
    device: frame.load("qel/ui/Device"),
    classes: () => [...root.classList].filter((name) => /^(qel-(phone|tablet|desktop|combi)|qelUiMedia)/.test(name)),
    async resizeTo(width: number, height = 600) {
      // Listens before the style changes, so the event cannot be missed. The promise settles only
      // on a resize event, so a call with the size the frame already has would wait forever.
      const resized = new Promise((resolve) => frame.window.addEventListener("resize", resolve));
      Object.assign(frame.element.style, { width: `${width}px`, height: `${height}px` });
      await resized;
    },
  };
}

describe("detection", () => {
  it.each([
    ["Mozilla/5.0 (Android 14; Mobile; rv:128.0) Gecko/128.0 Firefox/128.0", "Linux", { android: true, version: 14 }],
    [OLD_ANDROID, "Linux", { name: "Android", android: true, versionStr: "4.0.3", version: 4 }],
    [IPAD, "iPad", { name: "iOS", ios: true, version: 7.1 }],
    ["Mozilla/5.0 (Mobile; Windows Phone 8.1; Android 4.0) like iPhone", "", { windows_phone: true, version: 8.1 }],
    ["Mozilla/5.0 (BB10; Touch) Version/10.0.9 Mobile", "", { name: "bb", versionStr: "10.0.9" }],
    ["Mozilla/5.0 (Windows NT 6.3)", "Win32", { windows: true, version: 8 }],
    ["Mozilla/5.0 (Windows NT 10.0)", "Win32", { name: "win", versionStr: "", version: -1 }],
  ])("finds the system of %s", (userAgent, platform, expected) => {
    expect(detectOs({ userAgent, platform })).toMatchObject(expected);
  });

  it.each([
    [OLD_ANDROID, { name: "an", versionStr: "4", version: 4, mobile: true, webkit: true, webkitVersion: "534.30" }],
    ["Mozilla/5.0 (Trident/7.0; rv:11.0)", { name: "ie", versionStr: "11", version: 11, mobile: false, msie: true }],
    ["Mozilla/5.0 Firefox/38.0", { name: "ff", versionStr: "38", version: 38, mobile: false, mozilla: true }],
    ["Mozilla/5.0 (rv:2.0) Gecko", { mobile: false, mozilla: true }],
    ["Opera/9.80 Presto/2.12 Version/12.16", { name: "", versionStr: "", version: -1, mobile: false }],
  ])("finds the browser of %s", (userAgent, expected) => {
    // The strict comparison fails even on a key that holds undefined, so it also fixes which
    // fields stay absent, such as name and version when only the Mozilla engine is known.
    expect(Device._testUserAgent(userAgent)).toStrictEqual(expected);
  });

  // The last row gives an iPad agent to a phone: for iOS the agent alone decides, before any
  // screen size is looked at.
  it.each([
    [{}, "qel-desktop"],
    [{ device: "phone" }, "qel-phone"],
    [{ device: "tablet" }, "qel-tablet"],
    [{ device: "phone", userAgent: IPAD }, "qel-tablet"],
  ] as const)("takes %o for %s", async (options, className) => {
    const { classes, device } = await boot(options);
    expect(classes().filter((name) => name.startsWith("qel-"))).toEqual([className]);
    expect(device.browser.mobile).toBe(!device.system.desktop);
  });
});

describe("installation", () => {
  it("needs no other module, and the first copy stays in force", async () => {
    let first: unknown;
    const { device, window, load } = await boot({
      prepare(view) {
        // Installs the first copy during preparation. The frame's own load and the eval below come
        // later, and all must yield this same object.
        view.eval(syncGetText(DEVICE_SCRIPT).data!);
        first = getObject("qel.ui.Device", undefined, view);
      },
    });
    window.eval(syncGetText(DEVICE_SCRIPT).data!);
    for (const copy of [device, load("qel/ui/Device"), getObject("qel.ui.Device", undefined, window)]) {
      expect(copy).toBe(first);
    }
  });

  it("announces itself to a module system that is there", () => {
    const frame = document.body.appendChild(document.createElement("iframe"));
    onTestFinished(() => frame.remove());
    const qel = { kit: { declare: vi.fn() }, ui: { define: vi.fn() } };
    Object.assign(frame.contentWindow as FrameWindow, { qel }).eval(syncGetText(DEVICE_SCRIPT).data!);
    expect(qel.kit.declare).toHaveBeenCalledExactlyOnceWith("qel.ui.Device", false);
    expect(qel.ui.define).toHaveBeenCalledExactlyOnceWith("qel/ui/Device", [], expect.any(Function));
  });

  it("is repeated on request for another user agent", async () => {
    const { device, window, classes } = await boot({});
    Object.defineProperty(window.navigator, "userAgent", { value: IPAD });
    vi.spyOn(window.console, "warn").mockReturnValue();
    device._update(true);
    expect([device.os.name, device.browser.name, device.browser.mobile]).toEqual(["iOS", "sf", true]);
    expect(classes().filter((name) => name.startsWith("qel-"))).toEqual(["qel-tablet"]);
  });
});

describe("range sets", () => {
  it("fire once when the window crosses a border, and keep the root class", async () => {
    const { device, classes, resizeTo, document } = await boot({ body: `<p class="qelUiHideOnPhone">x</p>` });
    await expect.poll(classes).toContain("qelUiMedia-Std-Tablet");
    const entered: MediaRange[] = [];
    // Attached once Tablet is already current, so only later entries are recorded.
    device.media.attachHandler((range) => entered.push({ ...range }));
    await resizeTo(599);
    await expect.poll(classes).toEqual(["qel-desktop", "qelUiMedia-Std-Phone"]);
    expect(document.querySelector("p")?.offsetHeight).toBe(0);
    // Going from 599 to 1024 changes the result of all three queries, but each listener call
    // replaces the pending check, so Desktop is entered once. At 1024 Tablet matches as well, and
    // the upper range wins.
    await resizeTo(1024);
    await expect.poll(classes).toEqual(["qel-desktop", "qelUiMedia-Std-Desktop"]);
    expect(device.media._predefinedRangeSets.Std.currentquery?.query).toBe("screen and (min-width:1024px)");
    expect(entered).toStrictEqual([
      { from: 0, to: 600, unit: "px", name: "Phone" },
      { from: 1024, unit: "px", name: "Desktop" },
    ]);
  });

  it("can be added and removed with their class and handlers, unlike the predefined ones", () => {
    vi.useFakeTimers();
    const { media } = Device;
    const handler = vi.fn();
    media.attachHandler(handler, undefined, "Mine");
    // The handler came before its set, which is allowed. One border makes two ranges, 0 to 10em
    // and from 10em, and the unit is stored in lower case.
    media.initRangeSet("Mine", [10], "EM", ["Small", "Large"]);
    vi.runAllTimers();
    expect(document.documentElement).toHaveClass("qelUiMedia-Mine-Large");

    media.removeRangeSet("Mine");
    media.removeRangeSet("Std");
    // Two ranges but one name: the names are dropped, so no class is written. The handlers went
    // with the first Mine, so the call count stays at one.
    media.initRangeSet("Mine", [10], "em", ["TooFew"]);
    vi.runAllTimers();
    expect(handler.mock.calls).toEqual([[{ from: 10, unit: "em", name: "Large" }]]);
    expect(document.documentElement.className).not.toContain("Mine");
    expect([media.hasRangeSet("Std"), media.getCurrentRange()]).toEqual([true, null]);
  });
});

describe("orientation and size", () => {
  function record({ orientation, resize }: typeof Device): string[] {
    const events: string[] = [];
    orientation.attachHandler(({ landscape }) => events.push(landscape ? "landscape" : "portrait"));
    resize.attachHandler(({ width, height }) => events.push(`${width}x${height}`));
    return events;
  }

  it("come at once and throttled, respectively, on a desktop", async () => {
    const { device, resizeTo } = await boot({});
    const events = record(device);
    await resizeTo(400);
    // No polling here: the change to portrait at 400 by 600 must already be reported, while the
    // size is still held back by the throttle.
    expect(events).toEqual(["portrait"]);
    await expect.poll(() => events).toEqual(["portrait", "400x600"]);
  });

  it("are not misled by a phone's keyboard, nor by a browser that tells of no rotation", async () => {
    const { device, resizeTo } = await boot({
      device: "phone",
      // Must be in place before detection, which reads the orientation feature from these two
      // properties. The test sends no orientationchange event, so a rotation has to show in the
      // sizes.
      prepare: (view) => Object.assign(view, { orientation: 0, onorientationchange: null }),
    });
    const events = record(device);
    // 360 by 300 is wider than tall, yet no landscape may be reported, as with an open keyboard.
    await resizeTo(360, 300);
    expect(events).toEqual(["360x300"]);
    await resizeTo(640, 150);
    await expect.poll(() => events).toEqual(["360x300", "landscape", "640x150"]);
    await resizeTo(360, 300);
    await expect.poll(() => events.slice(3)).toEqual(["portrait", "360x300"]);
    // 620 by 700 is still taller than wide, so only the size is reported.
    await resizeTo(620, 700);
    await expect.poll(() => events.slice(5)).toEqual(["620x700"]);
  });
});
