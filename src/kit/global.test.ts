/*
 * Checks the assembled kit in the test page itself and in frames started by `bootFrame`, whose
 * window has globals of its own. The last test runs `FrameOptions` on the real document, so it has
 * to undo what that leaves behind.
 */
import { expect, it, vi } from "vitest";
import { bootFrame } from "../../test/support/frame";
import { kit } from "./global";
import { getObject } from "./objects";
import { storage } from "./storage";

it("is the global kit, and what every kit module gives", () => {
  expect(getObject("qel.kit")).toBe(kit);
  // A path below `qel.kit` gives the kit itself, not the member that the path ends in.
  expect(kit._requirePath("qel.kit.storage")).toBe(kit);
  // `expect.fail` is the delayed callback, so a call that was not cancelled would raise an error.
  expect(kit.clearDelayedCall(kit.delayedCall(0, null, expect.fail))).toBe(kit);
  expect(kit.storage).toBe(storage);
  // The mobile flags are enumerable accessors, so this covers them as well.
  expect(Object.entries(kit).filter(([, member]) => member === undefined)).toEqual([]);
});

it("stores values and reads literals without a connection", async () => {
  const { kit, window } = await bootFrame();
  // The frame has its own `XMLHttpRequest`; a spy on the test page's prototype would not notice
  // its requests.
  vi.spyOn(window.XMLHttpRequest.prototype, "send").mockImplementation(() => expect.fail("no connection"));
  expect([kit.storage.put("draft", "Tea"), kit.parseJS("{a: 1}").result]).toEqual([true, { a: 1 }]);
  kit.storage.remove("draft");
});

it("publishes its own promise on request, and leaves the native one alone", async () => {
  const { window } = await bootFrame({
    prepare: (view) => Object.assign(view, { qel: { __vantelPublishPromisePolyfill: true } }),
  });
  expect(getObject("_VantelPromise", undefined, window)).toBeTypeOf("function");
  expect(String(window.Promise)).toContain("[native code]");
  // Without the third argument the lookup is in the test page, which did not ask for the promise.
  expect(getObject("_VantelPromise")).toBeUndefined();
});

// Cutting the first letter leaves a mere suffix: "localhost" ends in "ocalhost" but not in
// ".ocalhost", so it is not trusted. The `#` closing the data address moves the appended
// `?parentOrigin=` into the fragment, which keeps the JSON answer intact.
it.each([
  [{}, true],
  [{ mode: "deny" }, false],
  [{ mode: "trusted" }, true],
  [{ mode: "trusted", allowSameOrigin: false, whitelist: [location.hostname] }, true],
  [{ mode: "trusted", allowSameOrigin: false, whitelist: [location.hostname.slice(1)] }, false],
  [{ mode: "trusted", allowSameOrigin: false, whitelistService: 'data:,{"framing":true}#' }, true],
  [{ mode: "trusted", allowSameOrigin: false, whitelistService: "/files/missing" }, false],
])("lets a framed page with the options %j take input: %s", async (settings, allowed) => {
  const decision = await new Promise((callback) => new kit.FrameOptions({ ...settings, callback }));
  const { inert } = document.documentElement;
  // The root element is shared by all rows, so `inert` is read first and then reset; otherwise a
  // refused row would leave the page without input.
  document.documentElement.inert = false;
  expect([decision, inert]).toEqual([allowed, !allowed]);
});
