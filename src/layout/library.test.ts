/*
 * Checks what the layout library brings along besides its controls: the data types for spans,
 * indents and cell counts, the translated texts, and the theme parameters. The parameters are read
 * in a frame booted with the theme in question.
 */
import { expect, it } from "vitest";
import { bootFrame } from "../../test/support/frame";
import { getCore } from "../kit/core";
import { toLanguageTag } from "../kit/localeIds";
import { GridElementCells, GridIndent, GridSpan } from "./dataTypes";

it.each([
  ["spans", GridSpan, ["", "L3 M6 S12", "s10", "l4m4", "L1 ", "L1  S2"], ["M1 L1", "L0", "L13", "L01", "X1", "L1  M1"]],
  ["indents", GridIndent, ["L0 M0 S0", "L11"], ["S12", "L00"]],
  ["cell counts", GridElementCells, ["auto", "full", "1", "16"], ["", "0", "17", "Auto"]],
])("tells valid %s from invalid ones", (_, type, valid, invalid) => {
  // Filtering both lists together proves in one comparison that each valid value passes and no
  // invalid one does.
  expect([...valid, ...invalid].filter((value) => type.isValid(value))).toEqual(valid);
});

it("answers in each of its languages with that language's own texts", () => {
  const files = import.meta.glob<string>("./translations/*.properties", {
    query: "?raw",
    import: "default",
    eager: true,
  });
  // Without a fixed count, a pattern that matched no files would let the loop pass unseen.
  expect(Object.keys(files)).toHaveLength(39);
  for (const [file, content] of Object.entries(files)) {
    const language = toLanguageTag(/messagebundle_(\w+)/.exec(file)![1]);
    const bundle = getCore().getLibraryResourceBundle("qel.ui.layout", language);
    const lines = ["FORM_EXPAND", "FORM_COLLAPSE", "SPLITTER_MOVE"].map((key) => `${key}=${bundle.getText(key)}\n`);
    // The comparison covers the whole file, so a further key, another order or a missing final
    // newline fails too.
    expect(lines.join("")).toBe(content);
  }
});

it.each([
  ["base", ["H3", "3px", undefined]],
  ["qel_frostline", ["H4", "8px", "/img/form/Maximize.png"]],
])("has parameters of its own in the theme %s", async (theme, values) => {
  const { load } = await bootFrame({ config: { theme, libs: "qel.ui.layout" } });
  const names = ["qel.ui.layout.FormLayout:qelUiFormTitleSize", "qelUiRFLPadding", "qelUiFormContainerExpImageURL"];
  expect(names.map((name) => load("qel/ui/core/theming/Parameters").get(name))).toEqual(values);
});
