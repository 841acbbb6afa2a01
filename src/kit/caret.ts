type TextField = HTMLInputElement | HTMLTextAreaElement;
/** At which end of a selection the mouse or the arrow keys go on. */
type Direction = TextField["selectionDirection"];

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
export function selectText(element: Element | undefined, start: number, end: number, direction?: Direction): void {
  const field = element as TextField | undefined;
  try {
    if (typeof field?.selectionStart === "number") field.setSelectionRange(start, end, direction ?? undefined);
    else if (field) selectByTextRange(field, start, end);
  } catch {
    // Some engines throw for a field that is hidden or of a type without selection.
  }
}

export function replaceText(field: TextField, text: string): void {
  keepingSelection(field, () => (field.value = text));
}

/** Runs what may change a field's text. If the user has selected the whole text, so is the new one, or the next key would add to it. */
export function keepingSelection(field: TextField | undefined, change: () => void): void {
  const isSelected = field && field === document.activeElement && isWhollySelected(field);
  const direction = field?.selectionDirection;
  change();
  if (!isSelected || isWhollySelected(field)) return;
  if (field.selectionStart === null) field.select();
  else selectText(field, 0, field.value.length, direction);
}

/** A number field keeps its offsets from scripts, and may show its number with a comma. */
function isWhollySelected(field: TextField): boolean {
  const selected = field.selectionStart === null ? String(document.getSelection()) : getSelectedText(field);
  return field.value !== "" && selected.length === field.value.length;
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
