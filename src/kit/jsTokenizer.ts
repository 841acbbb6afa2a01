import { setOwn } from "./objects";

/** A syntax error that says where in which text it was found. */
export interface PositionedSyntaxError extends SyntaxError {
  text: string;
  at: number;
}

const WHITE_SPACE = /\s*/y;
const NAME = /[A-Za-z_$][\w$]*/y;
const NUMBER = /-?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?/iy;
const WORD = /(?:true|false|null)\b/y;
const FOUR_HEX_DIGITS = /[\da-f]{4}/iy;
const ESCAPES: Record<string, string> = { b: "\b", f: "\f", n: "\n", r: "\r", t: "\t" };

/** A cursor over a text that reads script literals. Each reader leaves the cursor just behind what it has read. */
export class JSTokenizer {
  private _sText = "";
  private _iIndex = 0;

  init(text: string, index = 0): void {
    this._sText = text;
    this._iIndex = index;
  }

  /** Returns the character under the cursor; empty at the end of the text. */
  getCh(): string {
    return this._sText.charAt(this._iIndex);
  }

  getIndex(): number {
    return this._iIndex;
  }

  setIndex(index: number): void {
    this._iIndex = index;
  }

  /** Moves on by one character, which must be `expected` if that is given. */
  next(expected?: string): void {
    if (expected && this.getCh() !== expected) this._fail(`Expected '${expected}' instead of '${this.getCh()}'`);
    this._iIndex++;
  }

  white(): void {
    this._match(WHITE_SPACE);
  }

  number(): number {
    return Number(this._match(NUMBER) ?? this._fail("Bad number"));
  }

  /** Reads true, false or null. */
  word(): boolean | null {
    const word = this._match(WORD) ?? this._fail(`Unexpected '${this.getCh()}'`);
    return word === "null" ? null : word === "true";
  }

  /** Reads a text in single or double quotes. */
  string(): string {
    if (!this._atQuote()) this._fail("Bad string");
    const quote = this._takeStringCharacter();
    let text = "";
    for (let char = this._takeStringCharacter(); char !== quote; char = this._takeStringCharacter()) {
      text += char === "\\" ? this._escape() : char;
    }
    return text;
  }

  /** Reads any literal: JSON, but with single quotes and unquoted keys allowed. */
  value(): unknown {
    this.white();
    const char = this.getCh();
    if (char === "{") return this._object();
    if (char === "[") return this._array();
    if (this._atQuote()) return this.string();
    return /[\d.-]/.test(char) ? this.number() : this.word();
  }

  private _object(): Record<string, unknown> {
    const object = {};
    this._commaSeparated("{", "}", () => {
      const key = this._atQuote() ? this.string() : (this._match(NAME) ?? this._fail("Bad name"));
      this.white();
      this.next(":");
      setOwn(object, key, this.value());
    });
    return object;
  }

  private _array(): unknown[] {
    const array: unknown[] = [];
    this._commaSeparated("[", "]", () => array.push(this.value()));
    return array;
  }

  private _commaSeparated(open: string, close: string, readEntry: () => void): void {
    this.next(open);
    this.white();
    for (let first = true; this.getCh() !== close; first = false) {
      if (!first) this.next(",");
      this.white();
      readEntry();
      this.white();
    }
    this.next(close);
  }

  private _escape(): string {
    const char = this._takeStringCharacter();
    if (char !== "u") return ESCAPES[char] ?? char;
    return String.fromCharCode(parseInt(this._match(FOUR_HEX_DIGITS) ?? this._fail("Bad string"), 16));
  }

  private _takeStringCharacter(): string {
    const char = this.getCh() || this._fail("Bad string");
    this.next();
    return char;
  }

  private _atQuote(): boolean {
    return this.getCh() === '"' || this.getCh() === "'";
  }

  private _match(stickyPattern: RegExp): string | undefined {
    stickyPattern.lastIndex = this._iIndex;
    const found = stickyPattern.exec(this._sText)?.[0];
    this._iIndex += found?.length ?? 0;
    return found;
  }

  private _fail(message: string): never {
    const error: PositionedSyntaxError = Object.assign(new SyntaxError(message), {
      text: this._sText,
      at: this._iIndex,
    });
    throw error;
  }
}

export function createJSTokenizer(): JSTokenizer {
  return new JSTokenizer();
}

/** Reads the literal that begins at `start`, without evaluating anything. `at` is the index just behind it. */
export function parseJS<T = Record<string, unknown>>(text: string, start = 0): { result: T; at: number } {
  const tokenizer = createJSTokenizer();
  tokenizer.init(text, start);
  return { result: tokenizer.value() as T, at: tokenizer.getIndex() };
}
