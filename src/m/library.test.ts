/*
 * Checks what loading the library sets up, seen from outside through the global names and the
 * module loader of a frame. Each case boots its own frame, because libraries, query and device are
 * passed in at boot. Covered are the declared types, loading on first use, form factors, the
 * resting-finger gesture and the factories that other libraries call.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame, type Frame } from "../../test/support/frame";
import { getObject } from "../kit/objects";
import type { FormHelper } from "../layout/form/formHelper";
import type { FileUploaderHelper } from "../unified/shared/fileUploaderHelper";

/**
 * The name is looked up from the frame's window, not the test's. The `!` affects types alone: a
 * missing name still gives undefined, which some checks below expect.
 */
const globalOf = <Value>(frame: Frame, name: string) => getObject<Value>(name, undefined, frame.window)!;

it("declares its types, and loads a control when it is first made", async () => {
  const frame = await bootFrame({ config: { libs: "qel.m" } });
  const { types } = frame.core.getLoadedLibraries()["qel.m"];
  expect(types).toEqual(expect.arrayContaining(["qel.m.ButtonType", "qel.m.ListMode", "qel.m.P13nPanelType"]));
  expect(types?.filter((name) => !globalOf(frame, name))).toEqual([]);
  expect(globalOf(frame, "qel.m.P13nPanelType.sort")).toBe("sort");
  expect(globalOf(frame, "qel.m._bSizeCompact")).toBeUndefined();
  expect(globalOf(frame, "qel.m._Ios7")).toBeUndefined();
  expect(globalOf(frame, "qel.m.LinkRenderer")).toBeUndefined();
  expect(new (globalOf<QelModules["qel/m/Link"]>(frame, "qel.m.Link"))({ text: "Go" }).getText()).toBe("Go");
});

it("loads the message toast and the router when they are first used", async () => {
  const frame = await bootFrame({ config: { libs: "qel.m" } });
  globalOf<QelModules["qel/m/MessageToast"]>(frame, "qel.m.MessageToast").show("Saved");
  expect(frame.document.querySelector(".qelMMessageToast")?.textContent).toBe("Saved");

  const router = new (globalOf<QelModules["qel/m/routing/Router"]>(frame, "qel.m.routing.Router"))();
  // Constructing through the global name must give an instance of the class that the module itself
  // exports.
  expect(router instanceof frame.load("qel/m/routing/Router")).toBe(true);
});

it("takes its form factors from the address", async () => {
  // The parameter is given twice, and both values must take effect together.
  const frame = await bootFrame({ query: "?qel-ui-xx-formfactor=compacter&qel-ui-xx-formfactor=condensed" });
  expect(frame.load("qel/m/library")).toMatchObject({
    _bSizeCompact: true,
    _bSizeCondensed: true,
    BaseFontSize: "16px",
  });
  expect(frame.document.documentElement.matches(".qelUiSizeCompact.qelUiSizeCondensed")).toBe(true);
});

it("shows the technical information when three fingers rest on the screen", async () => {
  const frame = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const Support = frame.load("qel/m/Support");
  const open = vi.spyOn(Support, "open").mockReturnValue();
  vi.useFakeTimers();
  // The frame's window has timers of its own, so it is handed the faked ones. This must follow
  // useFakeTimers, or the real functions would be copied.
  Object.assign(frame.window, { setTimeout, clearTimeout });
  const touch = (type: string, fingers: number) =>
    frame.window.dispatchEvent(Object.assign(new Event(type), { touches: Array.from({ length: fingers }) }));

  touch("touchstart", 3);
  // One finger lifts before the time is up and 2 remain, so the 3000 ms that follow must open
  // nothing.
  touch("touchend", 2);
  vi.advanceTimersByTime(3000);
  expect(open).not.toHaveBeenCalled();
  touch("touchstart", 3);
  vi.advanceTimersByTime(3000);
  expect(open).toHaveBeenCalledOnce();
  expect(Support.describe()).toContain("Theme: qel_frostline");
});

describe("factories for other libraries", () => {
  // The order of loading must not matter, and the third list has to give the same controls
  // although it does not name qel.m.
  it.each(["qel.m,qel.ui.layout,qel.ui.unified", "qel.ui.unified,qel.ui.layout,qel.m", "qel.ui.layout,qel.ui.unified"])(
    "make mobile controls with the libraries %s",
    async (libs) => {
      const frame = await bootFrame({ config: { libs } });
      const forms = globalOf<FormHelper>(frame, "qel.ui.layout.form.FormHelper");
      // The braces must stay literal text and not become a binding.
      expect(forms.createLabel("{name}").getProperty("text")).toBe("{name}");

      // The empty object matters for its identity alone: `press.mock.contexts` must show it as the
      // handler's `this`.
      const [press, listener] = [vi.fn(), {}];
      const button = forms.createButton("expander", press, listener);
      forms.setButtonContent(button, "+", "Expand");
      button.fireEvent("press");
      expect([button.getProperty("text"), button.getTooltip(), press.mock.contexts]).toEqual([
        "+",
        "Expand",
        [listener],
      ]);

      const browse = globalOf<FileUploaderHelper>(frame, "qel.ui.unified.FileUploaderHelper").createButton();
      expect(browse.getMetadata().getName()).toBe("qel.m.Button");
    },
  );

  it("leave a final factory in place", async () => {
    const frame = await bootFrame({ config: { libs: "qel.ui.unified" } });
    const helper = globalOf<FileUploaderHelper>(frame, "qel.ui.unified.FileUploaderHelper");
    expect(() => helper.createButton()).toThrow("no Button control available!");
    // Has to be set before qel.m is loaded, because that loading is what must leave this same
    // object in place.
    helper.bFinal = true;
    frame.core.loadLibrary("qel.m");
    expect(globalOf(frame, "qel.ui.unified.FileUploaderHelper")).toBe(helper);
  });
});
