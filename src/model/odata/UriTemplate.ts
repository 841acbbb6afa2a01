/** How the variables of one pair of braces are written. */
interface Style {
  first: string;
  separator: string;
  /** If set, each value follows its name, and this follows a name whose value is empty. */
  ifEmpty?: string;
  keepsReserved?: boolean;
}

const STYLES: Record<string, Style> = {
  "": { first: "", separator: "," },
  "+": { first: "", separator: ",", keepsReserved: true },
  "#": { first: "#", separator: ",", keepsReserved: true },
  ".": { first: ".", separator: "." },
  "/": { first: "/", separator: "/" },
  ";": { first: ";", separator: ";", ifEmpty: "" },
  "?": { first: "?", separator: "&", ifEmpty: "=" },
  "&": { first: "&", separator: "&", ifEmpty: "=" },
};

const EXPRESSION = /\{([+#./;?&]?)([^{}]*)\}/g;
const VARIABLE = /^(.*?)(?::(\d+)|(\*))?$/s;

/** URI templates (RFC 6570). */
const UriTemplate = {
  /** Fills in the variables. One without a value is left out. */
  expand(template: string, variables: Record<string, unknown> = {}): string {
    return template.trim().replace(EXPRESSION, (_, operator: string, names: string) => {
      const style = STYLES[operator];
      const pieces = names.split(",").flatMap((variable) => expandVariable(variable, variables, style));
      return pieces.length > 0 ? style.first + pieces.join(style.separator) : "";
    });
  },
};

function expandVariable(variable: string, variables: Record<string, unknown>, style: Style): string[] {
  const [, name, maxLength, exploded] = VARIABLE.exec(variable)!;
  const value = Object.hasOwn(variables, name) ? variables[name] : undefined;
  const encode = (entry: unknown) => (style.keepsReserved ? encodeKeepingReserved : encodeAll)(String(entry));
  const named = (text: string) => (style.ifEmpty === undefined ? text : name + (text ? `=${text}` : style.ifEmpty));

  if (value === undefined || value === null) return [];
  if (typeof value !== "object") {
    const text = maxLength ? Array.from(String(value)).slice(0, Number(maxLength)).join("") : value;
    return [named(encode(text))];
  }

  const entries = Array.isArray(value) ? value.map((entry) => [entry]) : Object.entries(value);
  const encoded = entries.map((entry) => entry.map(encode));
  if (exploded) return encoded.map((entry) => (entry.length > 1 ? entry.join("=") : named(entry[0])));
  return encoded.length > 0 ? [named(encoded.flat().join(","))] : [];
}

function encodeAll(text: string): string {
  return encodeURIComponent(text).replace(/[!'()*]/g, (char) => `%${char.charCodeAt(0).toString(16).toUpperCase()}`);
}

/** Percent-encodes a text, except for reserved characters, brackets and what is encoded already. */
function encodeKeepingReserved(text: string): string {
  return text.replace(/(%[\da-f]{2}|[[\]])|[^%[\]]+|%/gi, (piece, kept?: string) => kept ?? encodeURI(piece));
}

export default UriTemplate;
