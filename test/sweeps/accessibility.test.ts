import axe from "axe-core";
import { beforeAll, describe, expect, it } from "vitest";
import { commands } from "vitest/browser";
import IconPool from "../../src/core/icon/IconPool";
import { getCore } from "../../src/kit/core";
import { $ } from "../../src/platform/dom";
import { KNOWN_FINDINGS } from "./exceptions";
import { SCENES, show } from "./subjects";

const unusedWaivers = new Set(KNOWN_FINDINGS);
const unjudgedScenes = new Set(SCENES);

/** Tells whether a finding is waived, and notes that its waivers are in use. */
function waive(rule: string, node?: Element): boolean {
  const waivers = KNOWN_FINDINGS.filter((known) => known.rule === rule && node?.matches(known.selector));
  for (const waiver of waivers) unusedWaivers.delete(waiver);
  return waivers.length > 0;
}

/** Contrast can only be judged once whatever fades in has arrived. */
const isAtRest = () =>
  $(":animated").length === 0 &&
  document
    .getAnimations()
    .every((animation) => animation.playState !== "running" || animation.effect?.getTiming().iterations === Infinity);

/** What the user operates has a name. */
const OPERABLE = /^(button|checkbox|combobox|link|menuitem|option|radio|slider|spinbutton|switch|tab|textbox)$/;
/** The characters of the icon font. */
const GLYPHS = /[\uE000-\uF8FF]/;

/** Tells whether an icon without a tooltip is called by the name of its glyph, such as "sys-cancel". */
function isNamedByGlyph({ id, name }: { id: string; name: string }): boolean {
  const control = getCore().byId(id);
  return name !== "" && !control?.getTooltip() && name === IconPool.getIconInfo(`${control?.prop("src")}`)?.name;
}

/** Finds what a screen reader would say wrongly, or not at all. */
async function findUnspoken(): Promise<string[]> {
  const nodes = await commands.accessibilityTree();
  const invalid = new Set(nodes.filter((node) => node.invalid && node.description).map(({ id }) => id));
  const isTold = (root: HTMLElement) => [root, ...root.querySelectorAll("[id]")].some(({ id }) => invalid.has(id));
  const inError = $("[data-qel-ui]")
    .toArray()
    .filter(({ id }) => getCore().byId(id)?.prop("valueState") === "Error");
  return [
    ...nodes
      .filter(({ name, role }) => !name && OPERABLE.test(role))
      .map(({ role, id }) => `${role} without a name: ${id}`),
    ...nodes
      .filter(({ name, description }) => GLYPHS.test(name + description))
      .map(({ role, id }) => `${role} with a glyph in its name: ${id}`),
    ...nodes.filter(isNamedByGlyph).map(({ id, name }) => `named by its glyph "${name}": ${id}`),
    ...inError.filter((root) => !isTold(root)).map(({ id }) => `not told as invalid: ${id}`),
  ];
}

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
          nodes.filter((node) => !waive(id, node.element)).map((node) => `${id}: ${node.html}\n${node.failureSummary}`),
        );
      unjudgedScenes.delete(subject);
      findings.push(...(await findUnspoken()));
      expect(findings).toEqual([]);
    });
  }
});

it("has no waiver that matches nothing", ({ skip }) => {
  skip(unjudgedScenes.size > 0, "only a run of all scenes can tell");
  expect([...unusedWaivers]).toEqual([]);
});
