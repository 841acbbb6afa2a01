import axe from "axe-core";
import { describe, expect, it } from "vitest";
import { KNOWN_FINDINGS } from "./exceptions";
import { SCENES, show } from "./subjects";

const isKnown = (rule: string, node?: Element) =>
  KNOWN_FINDINGS.some((known) => known.rule === rule && node?.matches(known.selector));

/** Contrast can only be judged once whatever fades in has arrived. */
const isAtRest = () =>
  document
    .getAnimations()
    .every((animation) => animation.playState !== "running" || animation.effect?.getTiming().iterations === Infinity);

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
