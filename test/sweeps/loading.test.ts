/*
 * Boots a new frame for each class and loads only that class there. Those that stand alone are
 * also created, rendered if they are controls, and destroyed, before the frame's requests are
 * searched for scripts loaded singly.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../support/frame";
import { requestsOf } from "../support/requests";
import { CONTROLS, ELEMENTS, pathOf, standsAlone } from "./subjects";

describe("loads as the only class of a right-to-left page, from bundles alone", () => {
  for (const name of [...CONTROLS, ...ELEMENTS]) {
    it(name, async () => {
      const frame = await bootFrame({ config: { libs: "", rtl: "true" } });
      const Class = frame.load(pathOf(name) as "qel/ui/core/Control");
      expect(Class.getMetadata().getName()).toBe(name);
      if (!standsAlone(name)) return;

      const instance = new Class();
      if (CONTROLS.includes(name)) instance.placeAt("content");
      frame.core.applyChanges();
      instance.destroy();

      // A path such as /qel/m/Button.js counts, while /qel/m/library-preload.js and whatever lies
      // in /qel/areas/ do not.
      const singleFiles = requestsOf(frame.window).filter(({ path }) =>
        /\/qel\/(?!areas\/).*(?<!-preload)\.js$/.test(path),
      );
      expect(singleFiles).toEqual([]);
    });
  }
});
