/*
 * Answers read requests for two hierarchies and a set of sales facts, all built in memory when the
 * module loads. A request's path is matched as a whole, then its rows are picked, filtered and
 * sorted, paged, and turned into entities that the format functions write as JSON or Atom. Sales
 * take another way: their facts are summed up for the selected properties first. Errors on the way
 * become refusals, with status 500 unless they carry their own.
 */
import { answerRefusal, answerWith, type Entity, jsonAnswer } from "./formats";
import { type Answer, type Received, Refusal, type Row } from "./protocol";
import { page, readLiteral, select } from "./query";
import { readDocument, readShapes } from "./schema";

// A service that is only read: a hierarchy by annotations, one by navigation, and an analytical query.

const METADATA = await readDocument("company.xml");
const SHAPES = readShapes(METADATA, "my.company");
const MEASURES = ["Quantity", "Revenue"];

type Tree = { [id: string]: Tree };

/**
 * Padding to two digits keeps the IDs in numeric order when they are sorted as texts: "S02" comes
 * before "S10".
 */
const numbered = (prefix: string, length: number, children: (id: string) => Tree = () => ({})): Tree =>
  Object.fromEntries(
    Array.from({ length }, (_, index) => prefix + String(index).padStart(2, "0")).map((id) => [id, children(id)]),
  );

/**
 * Lists the nodes depth first, so that a parent comes directly before its descendants. Board is at
 * level 0 with a null Parent, Sales at level 1 with Parent "Board", and S00 at level 2.
 */
function flatten(tree: Tree, Parent: string | null = null, Level = 0): Row[] {
  return Object.entries(tree).flatMap(([ID, children]) => [
    { ID, Parent, Level, State: Object.keys(children).length > 0 ? "collapsed" : "leaf" },
    ...flatten(children, ID, Level + 1),
  ]);
}

const sale = (Region: string, Country: string, Item: number, Currency: string, Quantity: number): Row => ({
  Region,
  Country,
  CountryName: new Intl.DisplayNames("en", { type: "region" }).of(Country),
  Overseas: Region === "Americas",
  Shipped: Country === "CA" ? null : `2020-01-0${Region === "Americas" ? 1 : 2}T08:30:00.250Z`,
  Item,
  Currency,
  Quantity,
  Revenue: Quantity * 10,
});

/**
 * The brackets around "__proto__" make it an ordinary key; without them the literal would set the
 * prototype and the node would be lost. The node "null" has the text as its ID, which differs from
 * the null Parent of a root.
 */
const SETS: Record<string, Row[]> = {
  Units: flatten({
    Board: { Sales: numbered("S", 100), Research: { Lab: { Bench: {} } }, Legal: {} },
    Odd: {
      null: { n: {} },
      ["__proto__"]: { p: {} },
      constructor: { c: {} },
      "O'Neil": { o: {} },
      "O'Neil/Son": { s: {} },
    },
  }),
  Folders: flatten(
    numbered("F", 30, (id) => (id === "F01" ? {} : numbered(`${id}.`, 2, (inner) => numbered(`${inner}.`, 1)))),
  ),
  Sales: [
    sale("Americas", "CA", 1, "USD", 1),
    sale("Americas", "US", 1, "USD", 2),
    sale("Americas", "US", 2, "USD", 4),
    sale("Europe/East", "PL", 1, "PLN", 8),
    // Thirty items, of which every third is sold in two currencies.
    ...Array.from({ length: 30 }, (_, item) => sale("Europe/West", "CH", item, "CHF", 1)),
    ...Array.from({ length: 10 }, (_, index) => sale("Europe/West", "CH", index * 3, "EUR", 2)),
    sale("Europe/West", "FR", 1, "EUR", 16),
  ],
};

export function answerAsCompany(root: string, request: Received): Answer {
  try {
    return dispatch(root, request);
  } catch (error) {
    return answerRefusal(request, error instanceof Refusal ? error : new Refusal(500, String(error)));
  }
}

function dispatch(root: string, request: Received): Answer {
  const [path, search] = request.url.split("?");
  const query = new URLSearchParams(search);
  if (path === "") return jsonAnswer(200, { d: { EntitySets: Object.keys(SETS) } });
  if (path === "$metadata") return { status: 200, headers: { "Content-Type": "application/xml" }, body: METADATA };

  // The path is decoded and matched in one piece instead of being split at slashes, since a key
  // may hold one: Units('O''Neil/Son')/Children yields the key 'O''Neil/Son' and the navigation.
  const [, set, key, navigation, count] =
    /^(\w+)(?:\((.*)\))?(\/Children)?(\/\$count)?$/.exec(decodeURIComponent(path)) ?? [];
  const id = key && readLiteral(key);
  const present = (row: Row) => toEntity(set, row, query.get("$expand")?.split("/").length ?? 0);
  if (key && !navigation) return answerWith(request, root, present(SETS[set].find(({ ID }) => ID === id)!));

  // Without a key, Folders gives its roots alone, whose children are reached by navigation,
  // whereas Units gives the nodes of all levels at once.
  const all = key ? childrenOf(set, id) : set === "Folders" ? childrenOf(set, null) : SETS[set];
  const rows = set === "Sales" ? aggregate(query) : select(all, query);
  if (count) return { status: 200, headers: { "Content-Type": "text/plain" }, body: String(rows.length) };
  const info = { count: query.has("$inlinecount") ? rows.length : undefined };
  return answerWith(request, root, page(rows, query).map(present), info);
}

function childrenOf(set: string, id: unknown): Row[] {
  return SETS[set].filter(({ Parent }) => Parent === id);
}

/**
 * Each level of $expand costs one step of the recursion: "Children/Children" starts with 2. At 0
 * the children stay undefined, which is written as a link instead of inline content.
 */
function toEntity(set: string, row: Row, expandedLevels: number): Entity {
  const Children = expandedLevels
    ? childrenOf(set, row.ID).map((child) => toEntity(set, child, expandedLevels - 1))
    : undefined;
  return {
    shape: SHAPES[`my.company.${set.slice(0, -1)}`],
    key: `${set}(${encodeURIComponent(`'${String(row.ID).replaceAll("'", "''")}'`)})`,
    values: row,
    navigations: set === "Sales" ? {} : { Children },
  };
}

/** Filters the facts, adds the measures up for each combination of the other selected properties, and sorts that. */
function aggregate(query: URLSearchParams): Row[] {
  // The two options must act at different times. A filter may name a property that is not selected
  // and so is gone after summing, while an order may name a measure, whose sum exists only then.
  const only = (option: string) => new URLSearchParams([...query].filter(([name]) => name === option));
  const selected = query.get("$select")?.split(",") ?? Object.keys(SETS.Sales[0]);
  const sums = new Map<string, Row>();
  for (const fact of select(SETS.Sales, only("$filter"))) {
    const values = Object.fromEntries(
      selected.filter((name) => !MEASURES.includes(name)).map((name) => [name, fact[name]]),
    );
    // The values of the group serve as its ID, so equal combinations meet in one row. Selecting
    // Region and Revenue gives Americas 10 + 20 + 40 = 70; selecting Quantity alone leaves one
    // group with 81.
    const ID = JSON.stringify(values);
    const sum: Row = sums.get(ID) ?? { ID, ...values };
    for (const name of MEASURES) if (selected.includes(name)) sum[name] = Number(sum[name] ?? 0) + Number(fact[name]);
    sums.set(ID, sum);
  }
  return select([...sums.values()], only("$orderby"));
}
