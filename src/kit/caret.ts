type TextField = HTMLInputElement | HTMLTextAreaElement;
/** A selection by the offsets where it began, and where the mouse or the arrow keys go on. */
interface Span {
  anchor: number;
  focus: number;
}

/** What old engines offer in place of selection offsets. */
interface TextRange {
  text: string;
  collapse(toStart?: boolean): void;
  duplicate(): TextRange;
  inRange(other: TextRange): boolean;
  moveStart(unit: "character", count: number): void;
  moveEnd(unit: "character", count: number): void;
  moveToElementText(element: Element): void;
  parentElement(): Element;
  select(): void;
}

type LegacyField = TextField & { createTextRange?(): TextRange };
type LegacyDocument = Document & { selection?: { createRange(): TextRange } };

export function hasCaret(element: Element | undefined): element is TextField {
  if (element?.tagName === "TEXTAREA") return true;
  return element?.tagName === "INPUT" && ["text", "password", "search"].includes((element as HTMLInputElement).type);
}

/** Returns the caret's offset, or -1 where it cannot be told. */
export function getCaret(field: TextField): number {
  return field.selectionStart ?? getCaretByTextRange(field);
}

export function setCaret(field: TextField, position: number): void {
  if (typeof field.selectionStart === "number") {
    field.focus();
    field.setSelectionRange(position, position);
  } else {
    const offset = position < 0 ? field.value.length : Math.min(position, field.value.length);
    selectByTextRange(field, offset, offset);
  }
}

/** Selects a range of a field's text. Does nothing for an element that has no text to select. */
export function selectText(
  element: Element | undefined,
  start: number,
  end: number,
  direction?: "forward" | "backward",
): void {
  const field = element as TextField | undefined;
  try {
    if (typeof field?.selectionStart === "number") field.setSelectionRange(start, end, direction);
    else if (field) selectByTextRange(field, start, end);
  } catch {
    // Some engines throw for a field that is hidden or of a type without selection.
  }
}

export function replaceText(field: TextField, text: string): void {
  keepingSelection(field, () => (field.value = text));
}

/**
 * Runs what may change a field's text. If the user has selected the whole text, so is the new one, or the next key would add
 * to it. A selection that the mouse is still making goes on from where it began.
 */
export function keepingSelection(field: TextField | undefined, change: () => void): void {
  if (!field || field !== document.activeElement || field.value === "") return change();
  const text = field.value;
  const span = readSpan(field);
  change();
  const isWhole = span && Math.abs(span.focus - span.anchor) === text.length;
  if (!span || (!isWhole && field.value !== text && !field.matches(":active"))) return;
  const { length } = field.value;
  const follow = (offset: number) => (offset === text.length ? length : Math.min(offset, length));
  selectSpan(field, { anchor: follow(span.anchor), focus: follow(span.focus) });
}

/** Moves the end of the selection to a point of the page, if that is in the field. */
export function selectUpTo(field: TextField, x: number, y: number): void {
  const span = field.selectionStart === null ? undefined : readSpan(field);
  const caret = document.caretPositionFromPoint?.(x, y);
  if (span && caret?.offsetNode === field) selectSpan(field, { anchor: span.anchor, focus: caret.offset });
}

/** Returns the selection, or nothing if it cannot be told. */
function readSpan(field: TextField): Span | undefined {
  const { selectionStart: start, selectionEnd: end, selectionDirection } = field;
  if (start !== null && end !== null) {
    return selectionDirection === "backward" ? { anchor: end, focus: start } : { anchor: start, focus: end };
  }
  // Such a field keeps its offsets from scripts, but not what is selected.
  const selection = document.getSelection();
  if (!selection || !["number", "email"].includes(field.type)) return undefined;
  const step = String(selection).length * (selection.direction === "backward" ? -1 : 1);
  selection.modify("extend", "backward", "documentboundary");
  const anchor = String(selection).length;
  // Some browsers do not extend a selection in a field. There, only a whole one can be told.
  return anchor > 0 && anchor === step && anchor === field.value.length
    ? { anchor: 0, focus: anchor }
    : { anchor, focus: anchor + step };
}

function selectSpan(field: TextField, { anchor, focus }: Span): void {
  const direction = focus < anchor ? "backward" : "forward";
  if (field.selectionStart !== null) {
    return selectText(field, Math.min(anchor, focus), Math.max(anchor, focus), direction);
  }
  const selection = document.getSelection();
  selection?.modify("move", "backward", "documentboundary");
  for (let step = 0; step < anchor; step++) selection?.modify("move", "forward", "character");
  for (let step = 0; step < Math.abs(focus - anchor); step++) selection?.modify("extend", direction, "character");
  if (Math.abs(focus - anchor) === field.value.length && !String(selection)) field.select();
}

export function getSelectedText(element: Element | undefined): string {
  const field = element as TextField | undefined;
  try {
    if (typeof field?.selectionStart !== "number") return selectedTextRange()?.text ?? "";
    return field.value.slice(field.selectionStart, field.selectionEnd ?? undefined);
  } catch {
    return "";
  }
}

function selectedTextRange(): TextRange | undefined {
  return (document as LegacyDocument).selection?.createRange();
}

function selectByTextRange(field: LegacyField, start: number, end: number): void {
  const range = field.createTextRange?.();
  if (!range) return;
  range.collapse(true);
  range.moveEnd("character", end);
  range.moveStart("character", start);
  range.select();
}

function getCaretByTextRange(field: TextField): number {
  const selection = selectedTextRange();
  if (!selection) return -1;
  if (field.tagName === "TEXTAREA") return bisectCaret(field, selection);
  if (selection.parentElement() !== field) return -1;
  selection.collapse();
  selection.moveStart("character", -field.value.length);
  return selection.text.length;
}

/** Finds the largest offset from which the rest of the text still holds the selection. */
function bisectCaret(area: TextField, selection: TextRange): number {
  const whole = selection.duplicate();
  whole.moveToElementText(area);
  let low = 0;
  let high = area.value.length;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    const rest = whole.duplicate();
    rest.moveStart("character", middle);
    if (rest.inRange(selection)) low = middle;
    else high = middle - 1;
  }
  return low;
}
