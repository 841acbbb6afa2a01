/*
 * Drives tokens and tokenizers with pointer and keyboard input, and checks what comes of it:
 * events fired, selection, focus, and boxes measured in the rendered page. Most tokenizer tests
 * start from `row`, which makes one token per character and logs `tokenChange` as short strings,
 * so that one array comparison covers both content and order. Where a control changes after it was
 * rendered, `flush` comes before the page is measured. Tests that need a phone or a right-to-left
 * page boot a frame of their own and load the classes from there.
 */
import { describe, expect, it } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, finger, keys, mouse, tap } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import VBox from "../flexBox/VBox";
import JSONModel from "../../model/json/JSONModel";
import Token from "./Token";
import Tokenizer, { type ValidatorArguments } from "./Tokenizer";

/**
 * The key is the text unless one is given. So `row("a")` holds the key "a", and `token("x", "a")`
 * duplicates it although its text differs.
 */
const token = (text: string, key = text) => owned(new Token({ text, key }));
const textsOf = (tokens: Token[]) => tokens.map((each) => each.getText()).join("");

/**
 * The log is attached once the tokenizer has its tokens, so it starts empty. An empty text gives a
 * row without tokens.
 */
function row(texts: string) {
  const tokens = Array.from(texts, (text) => token(text));
  const tokenizer = render(new Tokenizer({ tokens }));
  return { tokenizer, tokens, changes: changesOf(tokenizer) };
}

/** Each change as its type and its tokens' texts: "added a", "tokensChanged +a -b". */
function changesOf(tokenizer: Tokenizer): string[] {
  const changes: string[] = [];
  tokenizer.attachTokenChange((event) => {
    const { type, token: one, tokens, addedTokens, removedTokens } = event.getParameters();
    // Which parameter holds the tokens depends on the type: both lists for "tokensChanged",
    // `token` for one, `tokens` for "removedAll". A missing token adds no text, which leaves
    // "removed " with its space at the end.
    changes.push(
      `${type} ${addedTokens ? `+${textsOf(addedTokens)} -${textsOf(removedTokens)}` : textsOf(one ? [one] : (tokens ?? []))}`,
    );
  });
  // The listener goes on filling this same array after the return, so a test empties it with
  // `splice(0)` instead of replacing it.
  return changes;
}

it("a tokenizer shows a token that is added later at its end, and read-only like the others", () => {
  const tokenizer = render(new Tokenizer({ editable: false }), "width: 100px");
  for (const text of ["first token", "second token", "third token"]) tokenizer.addToken(new Token({ text }));
  flush();
  const { scrollLeft, scrollWidth, clientWidth } = tokenizer.getDomRef()!;
  // `scrollLeft` can be a fraction while the two widths are rounded to whole pixels, hence a
  // comparison that allows half a pixel.
  expect(scrollLeft).toBeCloseTo(scrollWidth - clientWidth, 0);
  expect(tokenizer.$().find(".qelMTokenIcon")).toHaveLength(0);
});

// Several widths make the left edge of the view meet the same row at different places, so that a
// pass does not hang on one lucky width.
it.each([150, 170, 190, 210])("a tokenizer of %i pixels begins with a whole text", (room) => {
  const tokens = ["Anna", "Bo", "Maximilian", "Li"].map((text) => new Token({ text }));
  const tokenizer = render(new Tokenizer({ tokens }), `width: ${room}px`);
  tokenizer.scrollToEnd();
  const { left } = tokenizer.getDomRef()!.getBoundingClientRect();
  const texts = [...tokenizer.$().find(".qelMTokenText")].map((node) => {
    // A range measures the characters themselves; the box of the element could include space
    // around them.
    const range = document.createRange();
    range.selectNodeContents(node);
    return range.getBoundingClientRect();
  });
  // Each text lies wholly to the right of the view's left edge or wholly to the left of it, so
  // none is cut there. The next check makes sure that the last one is not scrolled out as well.
  for (const text of texts) expect(text.left >= left || text.right <= left).toBe(true);
  expect(texts.at(-1)!.left).toBeGreaterThanOrEqual(left);
});

describe("a token", () => {
  it("toggles on a click, and asks to be deleted only by a click that stays on its icon", async () => {
    const chip = render(new Token({ text: "A long enough text" }));
    const fired = recordEvents(chip, "press", "select", "delete");
    await click(chip);
    await click(chip);
    // The two clicks report in opposite order: the first fires `press` before `select`, the second
    // `select` before `press`. `splice(0)` also empties the log for the gestures below.
    expect(fired.splice(0).map(([name]) => name)).toEqual(["press", "select", "select", "press"]);

    // This press begins on the icon but ends on the token, so it must not count as a deletion. The
    // click after it stays on the icon and gives the single "delete"; neither may fire `press`.
    await mouse.down(chip._deleteIcon);
    await mouse.move(chip);
    await mouse.up();
    await click(chip._deleteIcon);
    expect(fired.filter(([name]) => name !== "select")).toEqual([["delete", { token: chip }]]);
  });

  it("is pressed, not deleted, in its middle and on its text, however short that is", async () => {
    const chip = render(new Token({ text: "i" }));
    const fired = recordEvents(chip, "press", "delete");
    await click(chip);
    await click(chip.$().children(".qelMTokenText")[0]);
    expect(fired.map(([name]) => name)).toEqual(["press", "press"]);
  });

  // An editable token that merely has the focus ignores Backspace but answers Delete. After a
  // space it answers Backspace too. One that is not editable answers neither.
  it.each([
    [true, "{Backspace}", 0],
    [true, " {Backspace}", 1],
    [true, "{Delete}", 1],
    [false, " {Backspace}{Delete}", 0],
  ])("with editable %s, answers %j with %i requests to delete it", async (editable, typed, count) => {
    const chip = render(new Token({ text: "a", editable }));
    const fired = recordEvents(chip, "delete");
    // Keys go to the element with the focus, so the token has to have it before anything is typed.
    chip.focus();
    await keys(typed);
    expect(fired).toHaveLength(count);
  });

  it("counts a press on its text although others push it away, and it is rendered", async () => {
    const { tokenizer, tokens } = row("ab");
    const fired = recordEvents(tokens[1], "press");
    await mouse.down(tokens[1]);
    // The longer token goes in front and pushes "b" out from under the pointer, and the rendering
    // after it may replace the node that was pressed. The release must still count for "b".
    tokenizer.insertToken(token("A longer one"), 0);
    tokens[1].rerender();
    await mouse.up();
    expect(fired).toHaveLength(1);
  });

  it("shows its selection after any rendering", () => {
    const chip = render(new Token({ selected: true }));
    // The token starts out selected, so beginning with false makes both rounds a real change.
    for (const selected of [false, true]) {
      chip.setSelected(selected);
      chip.rerender();
      expect(chip.$().hasClass("qelMTokenSelected")).toBe(selected);
    }
  });
});

describe("a tokenizer", () => {
  // Every row of the table gets a fresh tokenizer with "a" and "b". `setTokens` names each new
  // token and then sums up with one "tokensChanged", which is also the one place where the old
  // tokens appear. A call that changes nothing stays silent, except for `removeToken` of a
  // stranger, which reports "removed" without a token.
  it.each<[string, (tokenizer: Tokenizer) => unknown, string[]]>([
    ["setTokens", (t) => t.setTokens([token("x"), token("y")]), ["added x", "added y", "tokensChanged +xy -ab"]],
    ["removeAllTokens", (t) => t.removeAllTokens(), ["tokensChanged + -ab", "removedAll ab"]],
    ["a silent removeAllTokens", (t) => t.removeAllTokens(false), []],
    ["removeToken of a stranger", (t) => t.removeToken(token("x")), ["removed "]],
    ["removeSelectedTokens without a selection", (t) => t.removeSelectedTokens(), []],
    [
      "removeSelectedTokens",
      (t) => t.selectAllTokens().removeSelectedTokens(),
      ["removed a", "removed b", "tokensChanged + -ab"],
    ],
    [
      "nothing of a token's clone",
      (t) => owned(t.getTokens()[0].clone()).fireEvent("delete", { token: token("x") }),
      [],
    ],
  ])("reports %s", (_, change, expected) => {
    const { tokenizer, changes } = row("ab");
    change(tokenizer);
    expect(changes).toEqual(expected);
  });

  it("removes a token by its icon, without selecting it", async () => {
    const { tokens, changes } = row("ab");
    await click(tokens[0]._deleteIcon);
    expect(changes).toEqual(["removed a", "tokensChanged + -a"]);
    expect(tokens[0].getSelected()).toBe(false);
  });

  it("moves one selection with the arrow keys, and selects and deletes all", async () => {
    const { tokenizer, tokens } = row("abc");
    const selection = () => textsOf(tokenizer.getSelectedTokens());
    tokens[0].setSelected(true);
    // From "a" the selection goes to "b", to "c" and back to "b"; the arrow down leaves it there.
    // A single letter in the result shows that the token before was deselected each time.
    await keys("{ArrowRight}{ArrowRight}{ArrowLeft}{ArrowDown}");
    expect(selection()).toBe("b");
    await keys("{Control>}a{/Control}");
    expect(selection()).toBe("abc");
    await keys("{Backspace}");
    expect(tokenizer.getTokens()).toEqual([]);
  });

  it.each(["left", "right"] as const)("reveals a selected token that begins beyond its %s edge", async (edge) => {
    // The direction is part of the configuration that a page boots with, so each edge needs its
    // own frame.
    const { load, core } = await bootFrame({ config: { libs: "qel.m", rtl: String(edge === "right") } });
    const tokens = ["Apple", "Banana", "Cherry"].map((text) => new (load("qel/m/Token"))({ text }));
    const tokenizer = new (load("qel/m/Tokenizer"))({ tokens }).placeAt("content");
    core.applyChanges();
    tokenizer.setPixelWidth(150);
    await click(tokens[2]);
    // Banana comes before Cherry, which is to the left in a left-to-right page and to the right in
    // a right-to-left one. It must then line up with the edge at which the row begins.
    await keys(edge === "left" ? "{ArrowLeft}" : "{ArrowRight}");
    const [view, selected] = [tokenizer, tokens[1]].map((each) => boxOf(each)[edge]);
    expect(Math.abs(selected - view)).toBeLessThan(1);
  });

  it("cuts a last token that does not fit, until it is selected", () => {
    const { tokenizer } = row("a");
    const last = token("A text that is much too long");
    tokenizer.addToken(last);
    flush();
    const natural = tokenizer.getScrollWidth();
    tokenizer.setPixelWidth(96);
    // 96 pixels are 6rem at a root font size of 16 pixels.
    expect(tokenizer.getDomRef()?.style.width).toBe("6rem");
    expect(last.$().outerWidth(true)).toBeCloseTo(96);
    expect(tokenizer.getDomRef()?.scrollLeft).toBeGreaterThan(0);
    // The scroll width stays that of the uncut row. Were it to shrink with the cut token, a caller
    // could not learn from it how much room the tokens need.
    expect(tokenizer.getScrollWidth()).toBe(natural);

    // The same width is set once more while the token is already cut, and selecting it must still
    // bring back its full width.
    tokenizer.setPixelWidth(96);
    last.setSelected(true);
    expect(last.getDomRef()).not.toHaveClass("qelMTokenTruncate");
    expect(last.$().width()).toBeGreaterThan(96);
  });

  it("cuts long tokens where others would leave the view, until they are selected", () => {
    const { tokenizer, tokens } = row("abc");
    tokens[0].setText("Annemarie Brandt");
    tokens[2].setText("In progress");
    flush();
    const widths = () => tokens.map((each) => boxOf(each).width);
    const [long, short, last] = widths();
    // The view is 20 pixels too narrow for the row. The long token gives up these 20 and the other
    // two keep their widths, so all three stay in view.
    tokenizer.setPixelWidth(tokenizer.getScrollWidth() - 20);
    // A precision of -1 allows a difference of less than 5 pixels.
    expect(widths()).toEqual([expect.closeTo(long - 20, -1), short, last]);
    expect(boxOf(tokens[0]).left).toBeGreaterThanOrEqual(boxOf(tokenizer).left);
    tokens[0].setSelected(true);
    expect(widths()).toEqual([long, short, last]);
  });

  it("cuts none where only some of the others can be shown", () => {
    const { tokenizer, tokens } = row("abcd");
    for (const token of tokens) token.setText("Elderberry");
    flush();
    const [{ width }] = tokens.map(boxOf);
    // There is room for two and a half of four equal tokens. Even if one were cut to nothing, the
    // other three would not fit, so all keep their width.
    tokenizer.setPixelWidth(2.5 * width);
    expect(tokens.map((each) => boxOf(each).width)).toEqual([width, width, width, width]);
  });

  it("shows the text of a cut token beside its mark, even in a table's narrow column", () => {
    const { tokenizer, tokens } = row("a");
    tokens[0].setText("Fragile");
    flush();
    tokenizer.setPixelWidth(50);
    const [text, mark] = [tokens[0].$().children(".qelMTokenText")[0], tokens[0]._deleteIcon];
    expect(boxOf(text).width).toBeGreaterThan(boxOf(mark).width);
    // The extra pixel allows for rounding where the text ends and the mark begins.
    expect(boxOf(text).right).toBeLessThan(boxOf(mark).left + 1);
  });
});

describe("validation", () => {
  // With no validators the suggested token is the result at once. The callback's answer goes into
  // the same log, which shows that it comes after "added" and before "tokensChanged". For a
  // duplicate key there is neither a change nor an answer.
  it.each<[string, string | undefined, string[]]>([
    ["no token", undefined, ["false"]],
    ["a new key", "b", ["added x", "true", "tokensChanged +x -"]],
    ["a key that is there", "a", []],
  ])("without validators, of %s", (_, key, expected) => {
    const { tokenizer, changes } = row("a");
    const suggested = key ? token("x", key) : undefined;
    tokenizer.addValidateToken({ text: "x", token: suggested, validationCallback: (ok) => changes.push(`${ok}`) });
    expect(changes).toEqual(expected);
  });

  it("hands each validator the token of the one before, and waits for one that answers later", () => {
    const { tokenizer, changes } = row("");
    const waiting: ValidatorArguments[] = [];
    tokenizer.addValidator(({ text }) => token(`${text}1`));
    // `push` returns the new length, which is above zero, so the expression yields the constant
    // that makes the tokenizer wait.
    tokenizer.addValidator((candidate) => waiting.push(candidate) > 0 && Tokenizer.WaitForAsyncValidation);
    tokenizer.addValidator(({ suggestedToken }) => token(`${suggestedToken?.getText()}3`, ""));
    for (const text of "xyz") tokenizer.addValidateToken({ text, validationCallback: (ok) => changes.push(`${ok}`) });
    expect(changes).toEqual([]);

    // The three answers come late. "x" is rejected; "y" goes on as "y1" to the third validator,
    // which makes it "y13"; "z" is accepted after the tokenizer was destroyed and must leave no
    // entry.
    waiting[0].asyncCallback();
    waiting[1].asyncCallback(waiting[1].suggestedToken);
    tokenizer.destroy();
    waiting[2].asyncCallback(waiting[2].suggestedToken);
    expect(changes).toEqual(["false", "added y13", "true", "tokensChanged +y13 -"]);
  });
});

it("keeps its other bound tokens and the focus when a deleted token is taken out of the model", async () => {
  const model = new JSONModel(["a", "b", "c"]);
  const tokenizer = new Tokenizer({ tokens: { path: "/", template: owned(new Token({ text: "{}" })) } });
  // One deletion fires `tokenChange` twice, as "removed" and "tokensChanged", so the listener is
  // attached for a single call. The model thus changes while the deletion is still being reported.
  render(tokenizer.setModel(model)).attachEventOnce("tokenChange", () => model.setData(["b", "c"]));
  await click(tokenizer.getTokens()[0]);
  await keys("{Delete}");
  flush();
  expect(textsOf(tokenizer.getTokens())).toBe("bc");
  // The deleted token had the focus and is not made again, so the tokenizer itself must take it
  // over.
  expect(document.activeElement).toBe(tokenizer.getDomRef());
});

it("reports the deletion of a bound token once, although the model changes during the press", async () => {
  const model = new JSONModel(["a", "b", "c"]);
  const tokenizer = new Tokenizer({ tokens: { path: "/", template: owned(new Token({ text: "{}" })) } });
  const changes = changesOf(render(tokenizer.setModel(model)));
  await mouse.down(tokenizer.getTokens()[1]._deleteIcon);
  // While its icon is pressed, "b" moves from index 1 to index 0. The report must follow the token
  // that was pressed; by its old place it would name "c". Whatever the new data itself reports is
  // dropped from the log before the release.
  model.setData(["b", "c", "a"]);
  changes.splice(0);
  await mouse.up();
  expect(changes).toEqual(["removed b", "tokensChanged + -b"]);
});

it("leaves its id free once it was deleted and its row is made anew", async () => {
  const model = new JSONModel([{}]);
  const template = owned(new Tokenizer({ tokens: [new Token({ text: "a" }), new Token({ text: "b" })] }));
  const box = render(new VBox({ items: { path: "/", template } }).setModel(model));
  const tokensOf = (row: number) => (box.getItems()[row] as Tokenizer).getTokens();
  await click(tokensOf(0)[0]);
  await keys("{Delete}");
  expect(textsOf(tokensOf(0))).toBe("b");
  (document.activeElement as HTMLElement).blur();
  // Both rows are made from the template again and need a token "a". The one that the user deleted
  // has no parent but keeps its id until it is destroyed, and could clash with the new one.
  model.setData([{}, {}]);
  expect([0, 1].map((row) => textsOf(tokensOf(row)))).toEqual(["ab", "ab"]);
});

it("is not deleted by a finger on its text, however close to the mark", async () => {
  const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const letter = new (load("qel/m/Token"))({ text: "i" });
  const tokenizer = new (load("qel/m/Tokenizer"))({ tokens: letter }).placeAt("content");
  core.applyChanges();
  // With so narrow a text the mark is close to the finger. The token must stay and be selected.
  await tap(letter);
  expect([tokenizer.getTokens().length, letter.getSelected()]).toEqual([1, true]);
});

it("lets a finger scroll the page from its delete icon", async () => {
  const { load, core, document } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const token = new (load("qel/m/Token"))({ text: "Tea" }).placeAt("content");
  core.applyChanges();
  document.body.style.height = "300vh";
  // The drag begins on the icon, so a handler there that cancelled the touch would keep the page
  // still. The page was made three screens high to have room to scroll.
  await finger.drag(token._deleteIcon, { y: -100 });
  // Scrolling may follow the finger with a delay, hence the polling.
  await expect.poll(() => document.scrollingElement!.scrollTop).toBeGreaterThan(0);
});
