import { declareType } from "../base/classes";

// Renderers write ids, sizes and colours unescaped, so none of these admits quotes, semicolons or markup.

const NUMBER = "[-+]?(?:\\d+(?:\\.\\d+)?|\\.\\d+)";
const UNIT = "(?:%|px|r?em|ex|ch|[dsl]?v(?:w|h|min|max)|cm|mm|in|pt|pc)";
const SIZE = new RegExp(`^(?:|auto|inherit|[-+]?0*(?:0|\\.0+)|${NUMBER}${UNIT}|calc\\([\\w\\s.%+*/()-]+\\))$`, "i");
const COLOR = /^(?:[a-z]*|#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})|(?:rgb|hsl)a?\((?:[\d\s.,%/+-]|deg)+\))$/i;

const matches = (pattern: RegExp) => ({ isValid: (value: string) => pattern.test(value) });

/** The id of an element: a letter or underscore, then letters, digits and "-_.:". */
export const ID = declareType("qel.ui.core.ID", "string", matches(/^[A-Za-z_][\w.:-]*$/));

/** A CSS length or percentage, "auto", "inherit" or a `calc()`. Empty leaves the size to the style sheet. */
export const CSSSize = declareType("qel.ui.core.CSSSize", "string", matches(SIZE));

/** A CSS colour by name, in hex digits, or as `rgb()` or `hsl()`. It may be empty. */
export const CSSColor = declareType("qel.ui.core.CSSColor", "string", matches(COLOR));

/** An address, absolute or relative. Any text is one, so whoever writes it must escape it. */
export const URI = declareType("qel.ui.core.URI", "string");

/** A point of a box at which a popup docks: "begin top". */
export const Dock = declareType(
  "qel.ui.core.Dock",
  "string",
  matches(/^(?:begin|left|center|right|end) (?:top|center|bottom)$/),
);

/** How a popup evades the window's edge: one mode, or a horizontal and a vertical one. */
export const Collision = declareType(
  "qel.ui.core.Collision",
  "string",
  matches(/^(?:flip|fit|flipfit|none)(?: (?:flip|fit|flipfit|none))?$/),
);
