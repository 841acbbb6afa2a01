/*
 * Checks feed entries and the feed input as rendered controls, through their text, markup, events
 * and focus. Entries are shown inside a list, while the input is bound to a JSON model, so that
 * its tests can follow a draft from the keyboard to the model and back.
 */
import { expect, it, vi } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { click, keys } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import Device from "../../kit/Device";
import JSONModel from "../../model/json/JSONModel";
import List from "../list/List";
import FeedInput from "./FeedInput";
import FeedListItem from "./FeedListItem";

function show(item: FeedListItem): FeedListItem {
  render(new List({ items: item }));
  return item;
}

// "Hello big world!" is cut to ten characters and then at the blank at index 9. A blank at index 0
// does not count, so the second text is cut mid-word. A text exactly as long as its limit stays
// whole. The limit -1 is not replaced by the default as 0 would be, so even an empty text counts
// as too long.
it.each([
  ["Hello big world!", 10, "Hello big ... MORE"],
  [" abcdefghijklm", 10, " abcdefghi ... MORE"],
  ["0123456789", 10, "0123456789"],
  ["", -1, " ... MORE"],
])("shows %j with the limit %i as %j", (text, maxCharacters, shown) => {
  expect(show(new FeedListItem({ text, maxCharacters })).$("text").text()).toBe(shown);
});

it("keeps an expanded text, and its link, through a rendering", async () => {
  // The first 15 characters end with the blank after "two", so the cut falls there. Tags count as
  // plain characters, since escaping comes after cutting.
  const item = show(new FeedListItem({ text: "<b>one</b>\ntwo three", maxCharacters: 15 }));
  const state = () => [item.$("realtext").html(), item._getLinkExpandCollapse().$().text()];
  const expanded = ["&lt;b&gt;one&lt;/b&gt;<br>two three", "LESS"];
  await click(item._getLinkExpandCollapse());
  expect(state()).toEqual(expanded);
  // Toggling sets the markup directly, whereas this goes through the renderer; both ways must give
  // the same result.
  item.rerender();
  expect(state()).toEqual(expanded);
  await click(item._getLinkExpandCollapse());
  expect(state()).toEqual(["&lt;b&gt;one&lt;/b&gt;<br>two", "MORE"]);
});

it.each([
  [true, ["senderPress", "iconPress"]],
  [false, ["press", "press"]],
])("with sender and icon active: %s, presses on them fire %j", async (active, expected) => {
  const item = show(new FeedListItem({ sender: "Kim", type: "Navigation" }));
  const fired = recordEvents(item, "senderPress", "iconPress", "press");
  // The icon's press listener is attached or detached while rendering, so the new settings must be
  // rendered before the clicks.
  item.setSenderActive(active).setIconActive(active).rerender();
  await click(item.getDomRef("name"));
  await click(item.getDomRef("icon"));
  await expect.poll(() => fired.map(([name]) => name)).toEqual(expected);
});

it.each([
  [false, "Kim: HiReply\u00a0\u00a0·\u00a0\u00a0Today"],
  [true, "KimTodayHiReply"],
])("orders its texts for the device (phone: %s)", (phone, text) => {
  vi.spyOn(Device.system, "phone", "get").mockReturnValue(phone);
  expect(
    show(new FeedListItem({ sender: "Kim", text: "Hi", info: "Reply", timestamp: "Today" }))
      .$()
      .text(),
  ).toBe(text);
});

it("breaks a line before the time, not within its first word", () => {
  vi.spyOn(Device.system, "phone", "get").mockReturnValue(false);
  const item = owned(new FeedListItem({ sender: "Kim", info: "Reply", timestamp: "Yesterday" }));
  render(new List({ items: item }), "width: 170px");
  // A span that wraps has one rectangle for each line it touches, so a single one proves that the
  // time stamp is unbroken.
  expect(item.getDomRef("timestamp")!.getClientRects()).toHaveLength(1);
});

it("the input posts what is not blank into a bound list, and starts afresh", async () => {
  const model = new JSONModel({ draft: "", entries: [] });
  const input = render(new FeedInput({ value: "{/draft}" }).setModel(model));
  const template = owned(new FeedListItem({ text: "{text}" }));
  const list = render(new List({ items: { path: "/entries", template } }).setModel(model));
  input.attachPost((event) => model.setProperty("/entries", [{ text: event.getParameter("value") }]));
  await click(input._getTextArea());
  await keys(" ");
  // A lone blank is stored as the value, but the button looks at the trimmed text.
  expect(input._getPostButton().getEnabled()).toBe(false);
  await keys("Hi");
  flush();
  expect(model.getProperty("/draft")).toBe(" Hi");

  await click(input._getPostButton());
  flush();
  expect(list.$().find("article").text()).toBe(" Hi");
  // Posting empties the field and so disables the button, which is why the focus must already be
  // back in the text area.
  expect([input.$().find("textarea").val(), document.activeElement]).toEqual(["", input.getFocusDomRef()]);
});

it("keeps what is being typed when somebody else changes the draft", async () => {
  const model = new JSONModel({ draft: "old" });
  const input = render(new FeedInput({ value: "{/draft}" }).setModel(model));
  await click(input._getTextArea());
  await keys("{Control>}a{/Control}ne");
  model.setProperty("/draft", "theirs");
  // Control+A replaces "old", so the field holds "ne" when the foreign draft arrives. The next key
  // must extend that text, not "theirs".
  await keys("w");
  expect(model.getProperty("/draft")).toBe("new");

  model.setProperty("/draft", "theirs");
  // No key follows the foreign change this time: leaving the field has to write the typed text
  // back.
  await keys("{Tab}");
  expect(model.getProperty("/draft")).toBe("new");
});

it("leaves the draft of the record alone to which a post listener moves on", async () => {
  const model = new JSONModel([{ draft: "first" }, { draft: "second" }]);
  const input = render(new FeedInput({ value: "{draft}" }).setModel(model).bindElement("/0"));
  // Rebinding during the event changes the value from "first" to "second". The input empties
  // itself only if the posted value is still there.
  input.attachPost(() => input.bindElement("/1"));
  await click(input._getPostButton());
  expect(model.getProperty("/1/draft")).toBe("second");
});
