import { expect, it, vi } from "vitest";
import { nodeOf } from "../../../test/support/input";
import { flush, logged, owned } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import InvisibleText from "./InvisibleText";

it("stands hidden in the static area, once, and changes its text in place", () => {
  const text = owned(new InvisibleText({ text: "a < b" }))
    .toStatic()
    .toStatic();
  const node = nodeOf(text);
  expect([...getCore().getStaticAreaRef().querySelectorAll(".qelUiInvisibleText")]).toEqual([node]);
  expect([node.textContent, node.checkVisibility()]).toEqual(["a < b", false]);
  text.setText("<b>c</b>");
  expect(node.textContent).toBe("<b>c</b>");
});

it("is placed into the static area when it cannot be rendered at once", () => {
  vi.spyOn(getCore(), "createRenderManager").mockImplementationOnce(() => {
    throw new Error("not yet");
  });
  const text = owned(new InvisibleText()).toStatic();
  flush();
  expect(nodeOf(text).parentElement).toBe(getCore().getStaticAreaRef());
});

it("refuses the settings that make no sense for it", () => {
  const warnings = logged("warning");
  const text = owned(new InvisibleText({ visible: false, busy: true, busyIndicatorDelay: 0, tooltip: "Tip" }));
  expect([text.getVisible(), text.getBusy(), text.getTooltip_AsString()]).toEqual([true, false, undefined]);
  expect(warnings).toHaveLength(4);
  expect(warnings[0]).toBe("Property visible is not supported by control qel.ui.core.InvisibleText.");
});
