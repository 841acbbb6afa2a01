import axe from "axe-core";
import { beforeAll, describe, expect, it } from "vitest";
import { getCore } from "../../src/kit/core";
import { $ } from "../../src/platform/dom";
import { KNOWN_FINDINGS } from "./exceptions";
import { SCENES, show } from "./subjects";

const isKnown = (rule: string, node?: Element) =>
  KNOWN_FINDINGS.some((known) => known.rule === rule && node?.matches(known.selector));

/** Contrast can only be judged once whatever fades in has arrived. */
const isAtRest = () =>
  $(":animated").length === 0 &&
  document
    .getAnimations()
    .every((animation) => animation.playState !== "running" || animation.effect?.getTiming().iterations === Infinity);

// Popups position themselves out of the static area's empty box, but axe would take all their text for clipped by it.
beforeAll(() => getCore().getStaticAreaRef().style.setProperty("overflow", "visible"));

describe("has no serious accessibility finding", () => {
  for (const subject of SCENES) {
    it(subject.name, async () => {
      await show(subject);
      await expect.poll(isAtRest).toBe(true);
      const { violations } = await axe.run(document.body, { elementRef: true, resultTypes: ["violations"] });
      const findings = violations
        .filter(({ impact }) => impact === "serious" || impact === "critical")
        .flatMap(({ id, nodes }) =>
          nodes
            .filter((node) => !isKnown(id, node.element))
            .map((node) => `${id}: ${node.html}\n${node.failureSummary}`),
        );
      expect(findings).toEqual([]);
    });
  }
});
