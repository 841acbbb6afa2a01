/*
 * Renders small lists made by plainList and checks the markup they give: the parts under the root
 * and their order, roles and accessible names, and the classes for mode, background and
 * separators. Each case renders its own list. Cases that change a list afterwards call flush
 * before they read the DOM, so that pending rendering is done.
 */
import { describe, expect, it } from "vitest";
import { flush, render } from "../../../test/support/stage";
import Title from "../text/Title";
import Toolbar from "../toolbar/Toolbar";
import { plainList } from "./fixtures/lists";

/**
 * Takes the piece after the last dash of each child's id, so "x-listUl" gives "listUl". A null
 * root gives an empty array.
 */
const partsOf = (root: Element | null) => Array.from(root?.children ?? [], ({ id }) => id.split("-").at(-1));

describe("the frame of a list", () => {
  it("holds header, items, tab exit and footer, and describes the items by them", () => {
    const list = render(plainList(["A"], { headerText: "Head", footerText: "Foot", tooltip: "Tip" }));
    expect(partsOf(list.getDomRef())).toEqual(["header", "listUl", "after", "footer"]);
    expect(list.getDomRef()).toHaveClass("qelMList", "qelMListBGSolid");
    expect(list.getDomRef()).toHaveAttribute("data-qel-ui-fastnavgroup", "true");
    expect(list.getDomRef()).toHaveAttribute("title", "Tip");
    expect(list.getDomRef("listUl")).toHaveRole("listbox");
    expect(list.getDomRef("listUl")).toHaveAccessibleName("Head");
    expect(list.getDomRef("listUl")).toHaveAccessibleDescription("Foot");
  });

  it("prefers a header toolbar to the header text, and gives toolbars their designs", () => {
    const headerToolbar = new Toolbar({ content: [new Title({ text: "Title" })] });
    const infoToolbar = new Toolbar();
    const list = render(plainList([], { headerText: "Head", headerToolbar, infoToolbar }));
    // The header text is set as well, so the missing element shows that the toolbar displaces it.
    expect(list.getDomRef("header")).toBeNull();
    expect(list.getDomRef("listUl")).toHaveAccessibleName("Title");
    expect(headerToolbar.getDomRef()).toHaveClass("qelMListHdrTBar", "qelMTB-Transparent-CTX");
    expect(infoToolbar.getDomRef()).toHaveClass("qelMListInfoTBar", "qelMTB-Info-CTX");
  });

  // Undefined means that the attribute is absent: without selection the list must leave it out,
  // not say "false".
  it.each([
    ["None", undefined],
    ["Delete", undefined],
    ["SingleSelectMaster", "false"],
    ["MultiSelect", "true"],
  ] as const)("tells the mode %s", (mode, multiselectable) => {
    const container = render(plainList([], { mode })).$("listUl");
    expect(container.hasClass(`qelMListMode${mode}`)).toBe(true);
    expect(container.attr("aria-multiselectable")).toBe(multiselectable);
  });

  it("shows a no-data row while empty, and without one has no tab stop", () => {
    const list = render(plainList([]));
    expect(list.$("nodata-text").text()).toBe("No data");
    expect(list.$().find("[tabindex=0]")).toHaveLength(2);

    list.setShowNoData(false);
    flush();
    // Matches a tabindex of any value, so an element with -1 would fail this too.
    expect(list.$().find("li, [tabindex]")).toHaveLength(0);
  });

  it("changes its looks in place", () => {
    const list = render(plainList([]));
    const root = list.getDomRef();
    list.setInset(true).setWidth("200px").setBackgroundDesign("Transparent").setShowSeparators("None");
    // The angle brackets come back from text() only if the text was not inserted as HTML.
    list.setNoDataText("<none>");
    flush();

    // Compares identity: a new root element would fail here even with the right classes.
    expect(list.getDomRef()).toBe(root);
    // With exact, a leftover class fails too, such as the qelMListBGSolid seen in the first case.
    expect(root).toHaveClass("qelMList qelMListInsetBG qelMListBGTransparent", { exact: true });
    expect(root?.offsetWidth).toBe(200);
    expect(list.getDomRef("listUl")).toHaveClass(
      "qelMListUl qelMListModeNone qelMListInset qelMListShowSeparatorsNone",
      {
        exact: true,
      },
    );
    expect(list.$("nodata-text").text()).toBe("<none>");
  });
});
