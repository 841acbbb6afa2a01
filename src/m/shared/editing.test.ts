/*
 * Checks that keys pressed in markup of an application's own stay there when it sits in a tile or
 * a list row. One helper renders the markup in the chosen place and returns its node with a spy
 * for the surrounding control's events. The tests then type real keys and compare what the markup
 * received with what the spy heard. The last test covers the opposite case, in which the inner
 * button is the tile's own focus target.
 */
import { expect, test, vi } from "vitest";
import { keys } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import HTML from "../../core/html/HTML";
import CustomListItem from "../list/items/CustomListItem";
import List from "../list/List";
import CustomTile from "../tile/CustomTile";
import TileContainer from "../tile/TileContainer";

/** A web component with a text area, which nobody outside can see. */
class OwnField extends HTMLElement {
  private readonly area = document.createElement("textarea");
  connectedCallback() {
    // With delegatesFocus, calling focus() on the host puts the focus into the text area, while
    // outside listeners see the host as the event's target.
    this.attachShadow({ mode: "open", delegatesFocus: true }).append(this.area);
  }
  get value() {
    return this.area.value;
  }
}
customElements.define("own-field", OwnField);

type Place = "tile" | "None" | "Delete" | "MultiSelect" | "SingleSelectMaster";

/** Puts markup of the application's own into a tile or an active row, and focuses it. */
function focusIn(place: Place, markup: string) {
  const react = vi.fn();
  const content = new HTML({ content: `<div>${markup}</div>` });
  const settings = { content, press: react };
  // All events share one spy, so a count of 0 rules out every one of them.
  const events = { delete: react, selectionChange: react, itemPress: react };
  if (place === "tile") render(new CustomTile(settings));
  else render(new List({ mode: place, items: new CustomListItem({ type: "Active", ...settings }), ...events }));
  const own = content.getDomRef()!.firstElementChild as HTMLInputElement;
  own.focus();
  return { own, react };
}

const PLACES: Place[] = ["tile", "None", "Delete", "MultiSelect", "SingleSelectMaster"];

test.each(
  PLACES.flatMap((place) => [
    { place, markup: "<input>", text: "a " },
    { place, markup: "<textarea></textarea>", text: "a \n" },
    { place, markup: "<own-field></own-field>", text: "a \n" },
  ]),
)("an application's own $markup keeps its keys ($place)", async ({ place, markup, text }) => {
  const { own, react } = focusIn(place, markup);
  // "ab", a step left and Delete leave "a"; the space makes it "a ", and Enter adds a line break
  // except in the single-line input.
  await keys("ab{ArrowLeft}{Delete} {Enter}{Shift}");
  expect([own.value, react.mock.calls.length]).toEqual([text, 0]);
});

test.each(
  ["<button>Go</button>", '<a href="#">Go</a>', "<details><summary>Go</summary></details>"].flatMap((markup) =>
    (["tile", "SingleSelectMaster"] as const).map((place) => ({ place, markup })),
  ),
)("Enter on an application's own $markup presses only that ($place)", async ({ place, markup }) => {
  const { own, react } = focusIn(place, markup);
  // Prevents the default so that the link doesn't navigate and the summary doesn't toggle.
  const clicked = vi.fn((event: Event) => event.preventDefault());
  own.addEventListener("click", clicked);
  // A details element takes the focus through its summary, whose click bubbles up to the listener
  // on `own`.
  own.querySelector("summary")?.focus();
  await keys("{Enter}{Shift}");
  expect([clicked.mock.calls.length, react.mock.calls.length]).toEqual([1, 0]);
});

test("Delete in a web component's field leaves its tile in a container that is edited", async () => {
  const content = new HTML({ content: "<own-field></own-field>" });
  const container = render(new TileContainer({ editable: true, tiles: new CustomTile({ content }) }), "height: 300px");
  content.$().trigger("focus");
  await keys("ab{ArrowLeft}{Delete}");
  expect([container.getTiles().length, content.$().prop("value")]).toEqual([1, "a"]);
});

test("a tile that gives the focus to a button of its own is pressed by Enter", async () => {
  const press = vi.fn();
  const tile = new CustomTile({ press, content: new HTML({ content: "<button>Go</button>" }) });
  tile.getFocusDomRef = () => tile.$().find("button")[0];
  render(tile).focus();
  await keys("{Enter}");
  expect(press).toHaveBeenCalledOnce();
});
