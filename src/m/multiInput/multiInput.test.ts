/*
 * Drives the control with keys, clicks and taps, and compares what the user ends up with: token
 * texts, field text, focus and measured sizes. Desktop cases render into the test page, often
 * through a focused field 400px wide, and call flush before they read what a pending rendering
 * changes. Phone cases boot a frame of their own and load the classes from there. Whatever arrives
 * with a timer or an opening popup is polled instead of read at once.
 */
import { describe, expect, it, vi } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, keys, mouse, tap } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Item from "../../core/items/Item";
import Grid from "../../layout/grid/Grid";
import JSONModel from "../../model/json/JSONModel";
import VBox from "../flexBox/VBox";
import Input from "../input/Input";
import Token from "../token/Token";
import Tokenizer, { type ValidatorArguments } from "../token/Tokenizer";
import MultiInput from "./MultiInput";

type Settings = SettingsOf<"qel.m.MultiInput">;

/**
 * Text and key are the same, so two tokens made from one text also collide by key, which the case
 * of the asynchronous validator relies on.
 */
const tokens = (...texts: string[]) => texts.map((text) => owned(new Token({ text, key: text })));
const fieldOf = (input: MultiInput) => input.getDomRef<HTMLInputElement>("inner")!;
/**
 * The last entry is the field's text and those before it are tokens: ["a", "b", ""] means two
 * tokens and an empty field.
 */
const stateOf = (input: MultiInput) => [...input.getTokens().map((token) => token.getText()), input.getValue()];
/**
 * Reads the page and not the control, so tokens that are folded away are missing. The texts are
 * joined without a separator, as in "xyz".
 */
const shownTokens = (input: MultiInput) => input.$().find(".qelMTokenText").text();

function focused(settings: Settings = {}): MultiInput {
  const input = render(new MultiInput(settings), "width: 400px");
  input.focus();
  return input;
}

/**
 * The list may not exist until the suggestions have been filled in, so it is looked up anew on
 * every poll and once more for the result.
 */
async function firstSuggestion(input: MultiInput): Promise<HTMLElement> {
  const find = () => input._oList?.$().find(".qelMLIB:visible")[0];
  await expect.poll(find).toBeDefined();
  return find()!;
}

describe("the tokens", () => {
  it("are those of the tokenizer, through every accessor and in a clone", async () => {
    const [a, b, c] = tokens("a", "b", "c");
    const input = focused({ tokens: [a], placeholder: "Fruit" });
    // Inserting b at 0 gives b, a, and adding c gives b, a, c, so c has index 2. The placeholder
    // reads as empty while its property keeps "Fruit".
    input.insertToken(b, 0).addToken(c);
    expect([input._tokenizer.getTokens(), input.indexOfToken(c), input.getPlaceholder()]).toEqual([[b, a, c], 2, ""]);

    const clone = render(input.clone());
    // Each side loses its own first token in a separate click. If the clone shared tokens with the
    // input, the second click would find b already gone.
    await click(clone.getTokens()[0]._deleteIcon);
    await click(b._deleteIcon);
    expect([stateOf(input), stateOf(clone)]).toEqual([stateOf(clone), ["a", "c", ""]]);
    input.destroyTokens();
    flush();
    expect(fieldOf(input).placeholder).toBe("Fruit");
  });

  it("follow a binding, also after the user has removed one", () => {
    const model = new JSONModel(["a", "b"]);
    const input = focused({ models: model, tokens: { path: "/", template: owned(new Token({ text: "{}" })) } });
    // The binding made two tokens and one is taken away behind its back. The update must still end
    // with exactly the three new ones.
    input.removeToken(0);
    model.setData(["x", "y", "z"]);
    flush();
    expect(shownTokens(input)).toBe("xyz");
  });

  it("keep the focus and a press when their row moves", async () => {
    // Each row carries its id into its letters, so row 1 yields the tokens a1 and b1, and the
    // texts tell which row a token came from.
    const rows = (...ids: number[]) => ids.map((id) => ({ id, letters: ["a", "b"].map((name) => ({ name, id })) }));
    const model = new JSONModel(rows(1, 2));
    const cell = new MultiInput({ tokens: { path: "letters", template: owned(new Token({ text: "{name}{id}" })) } });
    const list = render(new VBox({ items: { path: "/", template: owned(cell) } }).setModel(model));
    const [token] = (list.getItems()[0] as MultiInput).getTokens();
    await click(token);
    // A new row in front moves row 1 from index 0 to 1. Its token has to stay the same object and
    // keep the focus, not just be replaced by an equal one.
    model.setData(rows(3, 1, 2));
    flush();
    expect([token.getText(), document.activeElement]).toEqual(["a1", token.getDomRef()]);

    // The data changes between press and release, so the release must still count as a click on
    // the same icon. Only a1 goes, which leaves "b1" in the third row.
    await mouse.down(token._deleteIcon);
    model.setData(rows(4, 3, 1, 2));
    flush();
    await mouse.up();
    expect(list.getItems().map((input) => shownTokens(input as MultiInput))).toEqual(["a4b4", "a3b3", "b1", "a2b2"]);
  });

  it("leave the focus in the field when a listener takes each deleted one out of the model", async () => {
    const model = new JSONModel(["a", "b", "c", "d"]);
    const input = focused({ models: model, tokens: { path: "/", template: owned(new Token({ text: "{}" })) } });
    input.attachTokenChange((event) => {
      const { type, token } = event.getParameters();
      // This updates the binding while the deletion is still being reported, so the tokens are
      // rebuilt in the middle of the control's own handling.
      if (type === "removed") model.setData((model.getData() as string[]).filter((text) => text !== token?.getText()));
    });
    const stateAfter = async (step: Promise<unknown>) => {
      await step;
      flush();
      return [shownTokens(input), document.activeElement === fieldOf(input)];
    };
    // The field is empty, so the keys go to the tokens, and two presses remove just d.
    expect(await stateAfter(keys("{Backspace}{Backspace}"))).toEqual(["abc", true]);
    await click(input.getTokens()[0]);
    expect(await stateAfter(click(input.getTokens()[0]._deleteIcon))).toEqual(["bc", true]);
    // In an empty field the whole text counts as selected, so a single Ctrl+A already selects the
    // tokens.
    expect(await stateAfter(keys("{Control>}a{/Control}{Delete}"))).toEqual(["", true]);
  });

  it("keep their count out of the model, which keeps its text when it switches the mode off", () => {
    const model = new JSONModel({ text: "draft", many: true });
    const input = render(
      new MultiInput({ value: "{/text}", enableMultiLineMode: "{/many}", tokens: tokens("a", "b") }),
    );
    input.setModel(model).rerender();
    // Two tokens leave one hidden, hence "1 More". That text is set without being written back to
    // the bound model.
    expect(input.getValue()).toBe("1 More");
    // Here the model switches the mode, so the setter returns before it would empty the field, and
    // "draft" survives in both places.
    model.setProperty("/many", false);
    expect([model.getProperty("/text"), input.getValue()]).toEqual(["draft", "draft"]);
  });

  it("are measured once per rendering, for any number of changes", () => {
    const input = render(new MultiInput());
    // The spy comes after the first rendering, which therefore is not counted. Measuring once per
    // token would show up as hundreds of calls.
    const measure = vi.spyOn(input._tokenizer, "getScrollWidth");
    input.setTokens(Array.from({ length: 500 }, (_, index) => new Token({ text: `Token ${index}` })));
    flush();
    // The tokenizer renders at once, and then the field.
    expect(measure).toHaveBeenCalledTimes(2);
  });

  it("share the line with the text, and give way to it", () => {
    // The gap runs from the right edge of the tokens to the left edge of the field: a positive one
    // is wasted room, a negative one an overlap. Rounding to 0 digits allows for less than half a
    // pixel.
    const input = focused({ tokens: tokens("a") });
    const gap = () =>
      fieldOf(input).getBoundingClientRect().left - input._tokenizer.$()[0].getBoundingClientRect().right;
    expect(gap()).toBeCloseTo(0, 0);
    input.addToken(tokens("A text that is far too long to fit into the field at all")[0]).setValue("typed");
    flush();
    expect(gap()).toBeCloseTo(0, 0);
    // Equal widths mean that "typed" fits without being cut off, so the long token had to give
    // way.
    expect(fieldOf(input).scrollWidth).toBe(fieldOf(input).clientWidth);
    expect(input.getTokens()[1].getDomRef()).toHaveClass("qelMTokenTruncate");
  });

  it("cannot be deleted from a read-only field, which stays so when it expands", async () => {
    const input = focused({ editable: false, enableMultiLineMode: true, tokens: tokens("a", "b") });
    // The click expands the view, which takes the count text out but leaves the field read-only.
    // None of the keys may then change the text or the tokens.
    await click(fieldOf(input));
    await keys("x{ArrowLeft}{Backspace}{Delete}");
    expect(stateOf(input)).toEqual(["a", "b", ""]);
  });
});

describe("from text to token", () => {
  const suggestionItems = () => [new Item({ text: "Apple", key: "apple" })];

  it("takes a suggestion by click or by keys, but each key once", async () => {
    const input = focused({ startSuggestion: 0, filterSuggests: false });
    // Items that were there already would show at once, and be replaced in the middle of the click.
    input.attachEventOnce("suggest", () => input.addSuggestionItem(suggestionItems()[0]));
    await click(await firstSuggestion(input));
    expect([stateOf(input), input.getTokens()[0].getKey()]).toEqual([["Apple", ""], "apple"]);
    // The emptied field would bring the item back by itself, in the middle of the keys.
    input.setStartSuggestion(1).setFilterSuggests(true);
    // Apple is a token already, so choosing it again by keys is rejected for its key. The second
    // "Apple" in the result is the text left in the field.
    await keys("a");
    await firstSuggestion(input);
    await keys("{ArrowDown}{Enter}");
    expect(stateOf(input)).toEqual(["Apple", "Apple"]);
  });

  it.each<[string, (suggestion: HTMLElement) => Promise<unknown>]>([
    ["the keys", () => keys("{ArrowDown}{Enter}")],
    ["a click", click],
  ])("validates the whole text of a suggestion that was chosen with %s, and only once", async (_, choose) => {
    // Only "a" is typed, yet the validator must receive "Apple". With the keys, Enter also reaches
    // _validateCurrentText, which skips a text taken from the suggestions, so that only the choice
    // validates it.
    const input = focused({ suggestionItems: suggestionItems() });
    input.addValidator(({ text }) => new Token({ text }));
    await keys("a");
    await choose(await firstSuggestion(input));
    expect(stateOf(input)).toEqual(["Apple", ""]);
  });

  it("validates on Enter and on leaving, and keeps a rejected text", async () => {
    const input = focused();
    input.addValidator(({ text }) => text !== "no" && new Token({ text }));
    // The accepted "one" empties the field, while "no" is refused and stays. The next key makes it
    // "now", which passes when the focus leaves.
    await keys("one{Enter}no{Enter}");
    expect(stateOf(input)).toEqual(["one", "no"]);
    await keys("w");
    await click(render(new Input()));
    expect(stateOf(input)).toEqual(["one", "now", ""]);
  });

  it("waits for an asynchronous validator without asking it twice, also if the key turns out to be there", async () => {
    const input = focused({ tokens: tokens("a") });
    const waiting: ValidatorArguments[] = [];
    // The array's new length is above 0 after each push, so this records the request and then
    // answers that the result comes later.
    input.addValidator((candidate) => waiting.push(candidate) > 0 && Tokenizer.WaitForAsyncValidation);
    // The second Enter finds the same text pending and does not ask again. Leaving the field does
    // not either, as a validation is still running.
    await keys("b{Enter}{Enter}");
    await click(render(new Input()));
    // The late answer has the key of the existing token a, so nothing is added. The wait must end
    // all the same, with "b" still in the field.
    waiting[0].asyncCallback(tokens("a")[0]);
    expect([waiting.length, input._bIsValidating, stateOf(input)]).toEqual([1, false, ["a", "b"]]);

    // The earlier request is settled, so the same text may be validated again, this time with a
    // new key.
    input._validateCurrentText();
    waiting[1].asyncCallback(tokens("b")[0]);
    expect(stateOf(input)).toEqual(["a", "b", ""]);
  });
});

// The last entry of each state is the field's text. A Backspace after x only deletes x. ArrowLeft
// at the start of the text moves to the last token, and ArrowRight returns without moving the
// caret, so y lands before x as "yx". Ctrl+A takes the text first and, pressed again, the tokens
// too, so one press spares a and b while two clear everything. Typing over selected tokens
// replaces them.
it.each([
  ["{Backspace}{Backspace}", ["a", ""]],
  ["x{Backspace}", ["a", "b", ""]],
  ["{ArrowLeft}{ArrowLeft}{Delete}", ["b", ""]],
  ["x{Home}{ArrowLeft}{ArrowRight}y", ["a", "b", "yx"]],
  ["x{Control>}a{/Control}{Delete}", ["a", "b", ""]],
  ["x{Control>}aa{/Control}{Delete}", [""]],
  ["{Control>}a{/Control}y", ["y"]],
])("after the keys %s, holds %j and has the focus in its field", async (typed, state) => {
  const input = focused({ tokens: tokens("a", "b") });
  await keys(typed);
  flush();
  expect([stateOf(input), document.activeElement]).toEqual([state, fieldOf(input)]);
});

describe("multi-line mode", () => {
  const LONG = ["Apricots", "Blueberries", "Cranberries", "Damsons", "Elderberries"];

  it("counts the hidden tokens, expands on a click and collapses on leaving", async () => {
    const other = render(new Input());
    const input = focused({ enableMultiLineMode: true, tokens: tokens(...LONG) });
    input.addValidator(({ text }) => new Token({ text }));
    const view = () => [shownTokens(input), input.getValue(), fieldOf(input).readOnly];
    // Five tokens leave four hidden.
    expect(view()).toEqual(["Elderberries", "4 More", true]);

    await click(fieldOf(input));
    await expect.poll(view).toEqual([LONG.join(""), "", false]);
    // The tokens show on several lines only if the box has grown well beyond the height of a
    // single one.
    await expect.poll(() => input.getDomRef("border")?.offsetHeight).toBeGreaterThan(80);
    await keys("Figs");
    // Leaving validates "Figs" before it collapses the view, so the new token is the sixth and
    // last: it stays visible and five are counted.
    await click(other);
    await expect.poll(view).toEqual(["Figs", "5 More", true]);

    // Called directly and not through a model, this also empties the field. The focus follows with
    // a timer, hence the poll.
    input.setEnableMultiLineMode(false);
    await expect
      .poll(() => [...view(), document.activeElement])
      .toEqual([`${LONG.join("")}Figs`, "", false, fieldOf(input)]);
  });

  it.each<[string, (input: MultiInput) => unknown]>([
    ["a removal", (input) => input.removeToken(1)],
    ["a replacement", (input) => input.setTokens(tokens("a"))],
  ])("drops the count when %s leaves one token", (_, change) => {
    // With one token left, 1 - 1 = 0 are hidden, so "1 More" has to disappear instead of turning
    // into a count of zero.
    const input = focused({ enableMultiLineMode: true, tokens: tokens("a", "b") });
    change(input);
    flush();
    expect([shownTokens(input), input.getValue()]).toEqual(["a", ""]);
  });

  it("keeps its shares when it is measured while it is hidden, as by a popup that opens", () => {
    const input = render(new MultiInput({ enableMultiLineMode: true, tokens: tokens("a", "b") }), "width: 400px");
    const shares = () => [fieldOf(input), input._tokenizer.getDomRef()!].map(({ style }) => style.width);
    const before = shares();
    // A hidden border has a client width of 0, and _setContainerSizes then leaves the shares
    // alone. The inline widths are compared because measured ones would be 0 now.
    input.$().parent().hide();
    input._setContainerSizes();
    expect(shares()).toEqual(before);
  });

  it("grows beyond the cell of a layout", async () => {
    const input = new MultiInput({ enableMultiLineMode: true, tokens: tokens(...LONG) });
    render(new Grid({ content: input }));
    await click(fieldOf(input));
    // The expanded box would be clipped at the edge of the cell if the parent did not let it
    // overflow.
    expect(input.getDomRef()?.parentElement?.style.overflow).toBe("visible");
  });

  it("on a phone, cuts a token that is wider than the dialog", async () => {
    const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    // The joined names have 53 characters, so the token's text has 159, too many for one line of a
    // phone.
    const token = new (load("qel/m/Token"))({ text: LONG.join(" ").repeat(3) });
    const input = new (load("qel/m/MultiInput"))({ enableMultiLineMode: true, tokens: token }).placeAt("content");
    const opened = recordEvents(input._oSuggestionPopup!, "afterOpen");
    core.applyChanges();
    await tap(input._tokenizer);
    await expect.poll(() => opened).toHaveLength(1);
    const icon = input._tokenizerInPopup?.getTokens()[0]._deleteIcon.getDomRef();
    // The icon can be reached only if it ends inside the dialog. The right edge is a position in
    // the window and the other value a width, which compare directly for a dialog that starts at
    // the left edge.
    expect(icon?.getBoundingClientRect().right).toBeLessThan(input._oSuggestionPopup!.$().outerWidth()!);
  });

  it("on a phone, opens no dialog when a bound token is deleted by its mark", async () => {
    const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const model = new (load("qel/ui/model/json/JSONModel"))(["a", "b"]);
    const template = new (load("qel/m/Token"))({ text: "{}" });
    const input = new (load("qel/m/MultiInput"))({ tokens: { path: "/", template } })
      .setModel(model)
      .placeAt("content");
    input.attachEventOnce("tokenChange", () => model.setData(["a"]));
    core.applyChanges();
    // The first tap selects the token and the second one deletes it. The listener rebuilds the
    // tokens during that second tap, which must still not count as a tap on the field.
    await tap(input.getTokens()[1]);
    await tap(input.getTokens()[1]._deleteIcon);
    expect([input.getTokens().length, input._oSuggestionPopup!.isOpen()]).toEqual([1, false]);
  });

  it("on a phone, adds and deletes in the dialog, and removes exactly what was deleted there", async () => {
    const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const PhoneToken = load("qel/m/Token");
    // One id is the beginning of the other, so matching tokens by part of an id would remove the
    // wrong one.
    const input = new (load("qel/m/MultiInput"))({
      enableMultiLineMode: true,
      tokens: ["t1", "t12"].map((id) => new PhoneToken(id, { text: id })),
      suggestionItems: new (load("qel/ui/core/Item"))({ text: "Apple" }),
    }).placeAt("content");
    input.addValidator(({ text, suggestedToken }) => suggestedToken ?? new PhoneToken({ text }));
    const opened = recordEvents(input._oSuggestionPopup!, "afterOpen");
    core.applyChanges();
    await tap(fieldOf(input));
    await expect.poll(() => opened).toHaveLength(1);

    const [copy] = input._tokenizerInPopup!.getTokens();
    // The first tap selects the copy of t1 and the second deletes it. The original stays in the
    // field's own row until the dialog closes.
    await tap(copy._deleteIcon);
    await tap(copy._deleteIcon);
    await tap(input._oPopupInput);
    await keys("a");
    await tap(await firstSuggestion(input));
    await keys("x{Enter}y");
    // The suggestion and x were added to the original row and copied here, while y is still plain
    // text.
    expect(input._tokenizerInPopup?.getTokens().map((token) => token.getText())).toEqual(["t12", "Apple", "x"]);

    const fired = recordEvents(input, "tokenChange");
    await tap(input.getDomRef("popup-closeButton"));
    // Closing first turns y into a token and then removes t1. That leaves four tokens, three of
    // them hidden.
    await expect.poll(() => stateOf(input)).toEqual(["t12", "Apple", "x", "y", "3 More"]);
    // Recording began after Apple and x, so the first pair belongs to y and the second to the
    // removal of t1.
    expect(fired.map(([, { type }]) => type)).toEqual(["added", "tokensChanged", "removed", "tokensChanged"]);
  });
});

// A floated parent takes its width from its content, so the field must ask for room itself, and
// longer tokens must not widen the control.
it("has room for its text where only the content asks for any, and no more with many tokens", () => {
  const input = render(new MultiInput(), "float: left");
  expect(boxOf(fieldOf(input)).width).toBeGreaterThan(100);
  const widths = [["Tea"], ["A rather long text", "And another"]].map((texts) => {
    input.setTokens(tokens(...texts));
    flush();
    return input.$().width();
  });
  expect(widths[1]).toBe(widths[0]);
});
