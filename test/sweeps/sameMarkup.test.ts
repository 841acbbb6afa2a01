// A control ends with the same markup, however and whenever its values reach it.

import { describe, expect, it } from "vitest";
import { getCore } from "../../src/kit/core";
import Button from "../../src/m/button/Button";
import Dialog from "../../src/m/dialog/Dialog";
import CustomListItem from "../../src/m/list/items/CustomListItem";
import List from "../../src/m/list/List";
import type ScrollContainer from "../../src/m/scrollContainer/ScrollContainer";
import JSONModel from "../../src/model/json/JSONModel";
import { ANIMATION_CLASSES, DEPENDS_ON_ITS_MOMENT } from "./exceptions";
import { heldBy, hold, isPopup, MODEL_SUBJECTS, onStage, open, settle, type Show, useStage } from "./modelStage";
import { AS_DECLARED, createBound, createDirectly, recordOf, REVERSED, type Sample, without } from "./samples";

/** Shows a sample, and returns its holder. `former` is a different sample of the same control. */
type Route = (sample: Sample, show: Show, former: Sample) => ScrollContainer;

const modelOf = (sample: Sample) => new JSONModel({ record: recordOf(sample) });
/**
 * The paths that createBound makes have no leading slash, so "text" means "/record/text" only
 * through the element binding set here. The holder comes back without a model, which lets each
 * route decide when the values arrive.
 */
const holdBound = (...how: Parameters<typeof createBound>) => hold(createBound(...how)).bindElement("/record");

/** Shows a holder, and goes on to do something to it. */
function shown(holder: ScrollContainer, show: Show, then?: (holder: ScrollContainer) => unknown) {
  show(holder);
  then?.(holder);
  return holder;
}

/**
 * The expected markup comes from this route, so it must use neither a model nor a binding.
 */
const directly: Route = (sample, show) => shown(hold(createDirectly(sample)), show);

/**
 * Each key ends up in the fault it causes, as in "plain, by a clone: ...". A route must return the
 * holder whose content is to be compared, even if it showed something else around it.
 */
const ROUTES: Record<string, Route> = {
  "settings in reverse": (sample, show) => shown(hold(createDirectly(sample, REVERSED)), show),
  "a clone": (sample, show) => {
    // The original goes before its clone is shown, so a clone that still leaned on it could not
    // pass unnoticed.
    const original = hold(createDirectly(sample));
    const clone = original.clone();
    original.destroy();
    return shown(clone, show);
  },
  "a model before rendering": (sample, show) => shown(holdBound(sample).setModel(modelOf(sample)), show),
  "a model after rendering": (sample, show) =>
    shown(holdBound(sample), show, (holder) => holder.setModel(modelOf(sample))),
  "bindings in reverse": (sample, show) =>
    shown(holdBound(sample, REVERSED), show, (holder) => holder.setModel(modelOf(sample))),
  "fixed children": (sample, show) =>
    shown(holdBound(sample, AS_DECLARED, true), show, (holder) => holder.setModel(modelOf(sample))),
  "items after the values": (sample, show) => {
    // The first showing has the values but empty lists, for instance selectedKey "key1" with no
    // items. The children key0 to key2 come only with setData, so a selection must still take
    // effect then.
    const model = new JSONModel({ record: recordOf(sample, false) });
    return shown(holdBound(sample).setModel(model), show, () => model.setData({ record: recordOf(sample) }));
  },
  "another record first": (sample, show, former) => {
    // Both records are in the model from the start, and only the holder's context moves from one
    // to the other. Whatever the control keeps of the former record shows up as surplus words.
    const model = new JSONModel({ record: recordOf(former), next: recordOf(sample) });
    return shown(holdBound(sample).setModel(model), show, (holder) => holder.bindElement("/next"));
  },
  "a dependent": (sample, show) => {
    const holder = holdBound(sample);
    // A popup is its holder's dependent already, and must keep its anchor in the same place.
    if (isPopup(sample.className)) return shown(holder, show, () => holder.setModel(modelOf(sample)));
    const button = new Button();
    // The values reach the sample through two parents, from the button that is shown to its
    // dependent dialog, and on to the holder.
    const dialog = new Dialog({ content: holder, beginButton: button, initialFocus: button });
    show(new Button().setModel(modelOf(sample)).addDependent(dialog));
    dialog.open();
    return holder;
  },
  "a growing list's row": (sample, show) => {
    // The row's context, such as /rows/0, takes the place of the element binding that holdBound
    // sets. As there are no rows at first, the sample's row is made only after the list was shown.
    const template = new CustomListItem({ content: hold(createBound(sample)) });
    const list = new List({ growing: true, items: { path: "/rows", template, templateShareable: false } });
    const model = new JSONModel({ rows: [] });
    show(list.setModel(model));
    model.setProperty("/rows", [recordOf(sample)]);
    return (list.getItems()[0] as CustomListItem).getContent()[0] as ScrollContainer;
  },
};

/**
 * Suffixes go with the id, so "__text3-inner __text4" becomes "# #". Otherwise two builds of the
 * same control would differ in every generated id and every reference to one.
 */
const GENERATED_ID = /(__|\bid-\d)[\w-]+/g;

/** What tells a node from others, word by word. A tab index is left out: a group's tab stop rests where it last was. */
function wordsOf(node: Element): string[] {
  const attributes = [...node.attributes].filter(
    ({ name }) => !["class", "style", "tabindex", "value", "checked"].includes(name),
  );
  // These are read as properties because the attributes "value" and "checked" tell only the
  // initial state, not what the control has set since.
  const { value, checked, style } = node as HTMLInputElement;
  // Where a popup stands depends on its anchor.
  const styles = node.matches("[data-qel-ui-popup]") ? [] : style.cssText.split(/;\s*/);
  return [
    `<${node.localName}>`,
    ...[...node.classList].filter((name) => !ANIMATION_CLASSES.includes(name)).map((name) => `.${name}`),
    ...attributes.map((attribute) => `${attribute.name}=${attribute.value.replace(GENERATED_ID, "#")}`),
    ...styles,
    ...(node.matches("input, textarea") ? [`value=${value}`, `checked=${checked}`] : []),
  ];
}

/** The words of each node of a tree, except those that are not displayed. */
function markupOf(node: Node): string[][] {
  if (!(node instanceof Element)) return node.textContent ? [[node.textContent]] : [];
  if ((node as HTMLElement).style.display === "none") return [];
  // Parents precede their children in one flat list, which records no depth: a paragraph with the
  // text "a" and a bold "c" gives the paragraph, "a", the bold element, "c".
  return [wordsOf(node), ...[...node.childNodes].flatMap(markupOf)];
}

const findPopups = () => [...getCore().getStaticAreaRef().querySelectorAll("[data-qel-ui-popup]")];

function markupBy(route: Route, sample: Sample, former: Sample): string[][] {
  return onStage((show) => {
    const holder = route(sample, show, former);
    settle();
    // A control without a node yields an empty text, hence an empty list, and equals only another
    // that shows nothing.
    if (!isPopup(sample.className)) return markupOf(heldBy(holder).getDomRef() ?? new Text());

    const others = new Set(findPopups());
    open(holder);
    return findPopups()
      .filter((popup) => !others.has(popup))
      .flatMap(markupOf);
  });
}

/** Describes the first node that differs. */
function compare(markup: string[][], expected: string[][]): string | undefined {
  // Running to the longer length reports nodes that are lacking or added at the end too, as the
  // absent side counts as a node without words.
  for (let index = 0; index < Math.max(markup.length, expected.length); index++) {
    const [is, wanted] = [markup[index] ?? [], expected[index] ?? []];
    // Order and repetition within a node do not matter. Where "<li>", ".a", ".b" stands for
    // "<li>", ".a", ".c", the result is "<li>.a.c has [.b] for [.c]".
    const surplus = is.filter((word) => !wanted.includes(word));
    const missing = wanted.filter((word) => !is.includes(word));
    if (surplus.length + missing.length > 0)
      return `${wanted.slice(0, 3).join("")} has [${surplus.join()}] for [${missing.join()}]`;
  }
  return undefined;
}

describe("has the markup that direct settings give it", { timeout: 120_000 }, () => {
  useStage();
  for (const subject of MODEL_SUBJECTS) {
    it(subject.name, () => {
      const [plain, other] = [subject.sample("plain"), subject.sample("other")].map((sample) =>
        without(DEPENDS_ON_ITS_MOMENT, sample),
      );
      const faults: string[] = [];
      for (const [flavour, sample, former] of [
        ["plain", plain, other],
        ["other", other, plain],
      ] as const) {
        const expected = markupBy(directly, sample, former);
        // Two empty lists would compare as equal, so a popup that never appeared would pass by
        // every route.
        if (isPopup(sample.className)) expect(expected).not.toEqual([]);
        for (const [way, route] of Object.entries(ROUTES)) {
          const difference = compare(markupBy(route, sample, former), expected);
          if (difference) faults.push(`${flavour}, by ${way}: ${difference}`);
        }
      }
      expect(faults).toEqual([]);
    });
  }
});
