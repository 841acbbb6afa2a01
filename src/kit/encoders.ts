export type Encodable = string | number | boolean | null | undefined;

const NAMED_REFERENCES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };
const UNSAFE_IN_HTML = /[&<>"'`\t\n\r]/g;
const toReference = (char: string) => NAMED_REFERENCES[char] ?? `&#x${char.charCodeAt(0).toString(16)};`;
const utf8 = new TextEncoder();

/** Makes a text safe as element content and as a quoted attribute value. A line feed becomes "&#xa;". */
export function encodeHTML(text: Encodable): string {
  return String(text ?? "").replace(UNSAFE_IN_HTML, toReference);
}

export const escapeHTML = encodeHTML;

/** Percent-encodes one part of a URL. Unlike `encodeURIComponent` it covers quotes and brackets and never throws. */
export function encodeURL(text: Encodable): string {
  return String(text ?? "").replace(/[^\w.~-]+/g, (run) =>
    Array.from(utf8.encode(run), (byte) => `%${byte.toString(16).toUpperCase().padStart(2, "0")}`).join(""),
  );
}

/** Makes a text safe between the quotes of a CSS string. In a style attribute it needs `encodeHTML` as well. */
export function encodeCSSString(text: Encodable): string {
  return String(text ?? "").replace(/["'\\\n\r\f]/g, (char) => `\\${char.charCodeAt(0).toString(16)} `);
}
