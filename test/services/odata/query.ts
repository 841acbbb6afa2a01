/*
 * Evaluates the query options for filtering, sorting and paging on rows in memory. A filter is cut
 * into tokens, and nested functions consume these from the front, one function per level of
 * precedence, to build a single closure that is then run on each row. Literals are brought into
 * the form in which rows store them, so that both sides of a comparison match. The literal reader
 * also serves for the keys in paths.
 */
import { Refusal, type Row } from "./protocol";

type Value = string | number | boolean | null;
type Expression = (row: Row) => Value;

/**
 * Quoted texts come first, so that blanks and doubled quotes within them, and a prefix such as
 * datetime, stay in one token.
 */
const TOKEN = /\w*'(?:[^']|'')*'|[\w./+-]+|\S/g;

const COMPARISONS: Record<string, (order: number) => boolean> = {
  eq: (order) => order === 0,
  ne: (order) => order !== 0,
  gt: (order) => order > 0,
  ge: (order) => order >= 0,
  lt: (order) => order < 0,
  le: (order) => order <= 0,
};

const FUNCTIONS: Record<string, (first: string, second: string) => Value> = {
  substringof: (part, text) => text.includes(part),
  startswith: (text, part) => text.startsWith(part),
  endswith: (text, part) => text.endsWith(part),
  tolower: (text) => text.toLowerCase(),
};

/**
 * Undefined means that the text is no literal, which is distinct from the literal null. A type
 * suffix is accepted and ignored: "12.50M" gives 12.5.
 */
export function readLiteral(text: string): Value | undefined {
  const [, prefix, content] = /^(\w*)'(.*)'$/s.exec(text) ?? [];
  if (prefix?.startsWith("datetime")) return new Date(content.replace(/Z?$/, "Z")).toISOString();
  if (content !== undefined) return content.replaceAll("''", "'");
  if (/^(true|false|null)$/.test(text)) return JSON.parse(text) as Value;
  return /^-?\d+(\.\d+)?[MLfd]?$/.test(text) ? parseFloat(text) : undefined;
}

/** Decimals and 64-bit integers are stored as texts, and compared as numbers. */
function compare(a: Value, b: Value): number {
  // NaN makes every comparison with a null on one side false, except "ne".
  if (a === null || b === null) return a === b ? 0 : NaN;
  // An empty text would count as 0 in Number, so it is kept out and compared as a text. "10" and
  // "9" differ by 1, while "Food" and "Tools" fall back to text order.
  const difference = a === "" || b === "" ? NaN : Number(a) - Number(b);
  return Number.isNaN(difference) ? Number(a > b) - Number(a < b) : difference;
}

function valueAt(row: Row, path: string): Value {
  const value = path.split("/").reduce<unknown>((node, name) => (node as Row | null)?.[name], row);
  if (value === undefined) throw new Refusal(400, `No property ${path}`);
  return value as Value;
}

function parseFilter(text: string): Expression {
  const tokens: string[] = text.match(TOKEN) ?? [];
  const accept = (token: string) => tokens[0] === token && !!tokens.shift();
  const refuse = () => new Refusal(400, `Invalid filter ${text}`);

  function list(separator: string, item: () => Expression): Expression[] {
    const items = [item()];
    while (accept(separator)) items.push(item());
    return items;
  }

  // "or" binds loosest: "a or b and c" is read as a or (b and c).
  function alternatives(): Expression {
    const options = list("or", () => {
      const conditions = list("and", comparison);
      return (row) => conditions.reduce<Value>((all, condition) => all && condition(row), true);
    });
    return (row) => options.reduce<Value>((any, option) => any || option(row), false);
  }

  function comparison(): Expression {
    const left = operand();
    // An operand without an operator stands for itself, as in "true" or a call of substringof.
    if (!Object.hasOwn(COMPARISONS, tokens[0])) return left;
    const holds = COMPARISONS[tokens.shift()!];
    const right = operand();
    return (row) => holds(compare(left(row), right(row)));
  }

  function operand(): Expression {
    const token = tokens.shift();
    if (token === undefined) throw refuse();
    if (token === "(") return closed(alternatives());
    if (accept("(")) {
      const [first, second = first] = closed(list(",", operand));
      return (row) => FUNCTIONS[token](String(first(row)), String(second(row)));
    }
    const literal = readLiteral(token);
    return literal === undefined ? (row) => valueAt(row, token) : () => literal;
  }

  // The argument is evaluated before the call, so the content has already taken its tokens when
  // the closing parenthesis is looked for.
  function closed<Content>(content: Content): Content {
    if (!accept(")")) throw refuse();
    return content;
  }

  const expression = alternatives();
  if (tokens.length > 0) throw refuse();
  return expression;
}

/** Applies `$filter` and `$orderby`. */
export function select(rows: Row[], query: URLSearchParams): Row[] {
  const selected = rows.filter(parseFilter(query.get("$filter") ?? "true"));
  // Sorting is stable, so going from the last key to the first leaves the first one decisive and
  // the later ones to settle ties. The filter has made a new array, which keeps the stored rows in
  // their order.
  for (const key of query.get("$orderby")?.split(",").reverse() ?? []) {
    const [path, direction] = key.split(" ");
    selected.sort((a, b) => compare(valueAt(a, path), valueAt(b, path)) * (direction === "desc" ? -1 : 1));
  }
  return selected;
}

/** Applies `$skip` and `$top`. */
export function page(rows: Row[], query: URLSearchParams): Row[] {
  return rows.slice(Number(query.get("$skip"))).slice(0, Number(query.get("$top") ?? Infinity));
}
