/*
 * Keeps the rows of a small shop in memory, and answers single requests that read or change them.
 * A path is followed segment by segment to a place, which is a list, one row or nothing, and the
 * method then decides between reading and writing. Reading filters, pages and shapes the rows into
 * entities; writing checks the body and the ETag before it touches a row. Refusals are thrown from
 * any depth and turned into answers at the entrance. The rows outlive a request, so later requests
 * see earlier changes.
 */
import { answerRefusal, answerWith, type Entity, jsonAnswer, readValues } from "./formats";
import { type Answer, type Received, Refusal, type Row, type ServiceOptions } from "./protocol";
import { page, readLiteral, select } from "./query";
import { METADATA, SETS, singularOf } from "./schema";

/** Where a path leads: to some rows of a set, to one, or over an empty navigation to none. */
interface Place {
  set: string;
  found: Row | Row[] | null;
}

const noContent = (headers = {}): Answer => ({ status: 204, headers, body: "" });
const text = (type: string, body: unknown): Answer => ({
  status: 200,
  headers: { "Content-Type": type },
  body: String(body),
});

/**
 * Price and Stock are texts because a JavaScript number would lose the final zero of "1234.50" and
 * the last digits of the stock. Only the first product has a supplier, so the others show an empty
 * navigation.
 */
function createRows(products: number): Record<string, Row[]> {
  const address = { Street: "1 Quay Road", Geo: { Lat: 53.5 } };
  return {
    records: [],
    choices: [],
    Categories: ["Food", "Tools"].map((Name, index) => ({ ID: index + 1, Name })),
    Suppliers: [{ ID: "O'Neil & Co", Name: "O'Neil", Opens: "PT08H30M00S", Logo: null, StreetAddress: address }],
    Products: Array.from({ length: products }, (_, index) => ({
      ID: index + 1,
      Name: `Product ${index + 1}`,
      Price: (1234.5 + index).toFixed(2),
      Stock: "1234567890123456789",
      Weight: 0.5,
      Active: index % 2 === 0,
      Released: "2015-03-01T00:00:00.000Z",
      Checked: null,
      CategoryID: (index % 2) + 1,
      SupplierID: index === 0 ? "O'Neil & Co" : null,
    })),
  };
}

/** The data of one service, and the answers to single requests. A product's name must not be empty. */
export class Shop {
  /**
   * This is replaceable from outside because a failed change set is undone by putting an earlier
   * copy back.
   */
  rows: Record<string, Row[]>;
  private readonly options: ServiceOptions;
  private readonly root: string;
  /**
   * The number last given out in each set. It starts at the number of rows, as the numeric IDs run
   * from 1, and is not turned back when rows are removed or a change set is undone.
   */
  private readonly lastIds: Record<string, number>;

  constructor(root: string, options: ServiceOptions) {
    this.root = root;
    this.options = options;
    this.rows = createRows(options.products ?? 5);
    this.lastIds = Object.fromEntries(Object.entries(this.rows).map(([set, rows]) => [set, rows.length]));
  }

  answer(request: Received): Answer {
    try {
      return this.dispatch(request);
    } catch (error) {
      return answerRefusal(request, error instanceof Refusal ? error : new Refusal(500, String(error)));
    }
  }

  /**
   * Updates the stored row in place and raises its version, which counts as 0 while missing, so
   * the first change turns the ETag W/"0" into W/"1". The key is a decoded path segment such as
   * Products(1), and an unknown one is refused with 404.
   */
  change(key: string, values: Row): Row {
    const row = this.follow([key]).found as Row;
    return Object.assign(row, values, { version: Number(row.version ?? 0) + 1 });
  }

  remove(key: string): void {
    const { set, found } = this.follow([key]);
    this.rows[set] = this.rows[set].filter((row) => row !== found);
  }

  private dispatch(request: Received): Answer {
    const [path, search] = request.url.split("?");
    const query = new URLSearchParams(search);
    // Splitting comes before decoding, so that an encoded slash within a key does not end the
    // segment.
    const segments = path.split("/").filter(Boolean).map(decodeURIComponent);
    // A change may travel as a POST that names its real method in this header, which therefore
    // takes precedence.
    const method = request.headers["x-http-method"] ?? request.method;
    const argument = (name: string) => readLiteral(query.get(name) ?? "");

    // The fixed paths are tried first, because Ping, FindProducts and SetPrice are not sets and
    // would be refused with 404 on being followed.
    switch (`${method} ${segments.join("/")}`) {
      case "GET ":
        return jsonAnswer(200, { d: { EntitySets: Object.keys(SETS) } });
      case "GET $metadata":
        return text("application/xml", this.options.metadata ?? METADATA);
      case "POST Ping":
        return noContent();
      case "GET FindProducts": {
        const found = this.rows.Products.filter(({ Name }) => String(Name).includes(String(argument("text"))));
        return this.read(request, { set: "Products", found }, query);
      }
      case "POST SetPrice": {
        // The price is stored as a text with two decimals, like those of the initial rows: 12.5
        // becomes "12.50".
        const found = this.change(`Products(${argument("ID")})`, { Price: Number(argument("price")).toFixed(2) });
        return this.read(request, { set: "Products", found }, query);
      }
    }
    if (segments.at(-1) === "$count") {
      // The count respects $filter but not $skip and $top, which are applied elsewhere.
      return text("text/plain", select(this.follow(segments.slice(0, -1)).found as Row[], query).length);
    }
    const place = this.follow(segments);
    return method === "GET" ? this.read(request, place, query) : this.write(request, method, place);
  }

  /**
   * Walks from the sets along the navigations. For Products(1)/Category, the first segment finds
   * all products and the key narrows them to one row, from which the second segment leads to its
   * category. A key that matches nothing is refused with 404, whereas an empty navigation yields
   * null without an error.
   */
  private follow(segments: string[]): Place {
    let place: Place | undefined;
    for (const segment of segments) {
      const [, name, key] = /^(\w+)(?:\((?:ID=)?(.*)\))?$/s.exec(segment) ?? [];
      if (!(place ? SETS[place.set].navigations : Object.keys(SETS)).includes(name)) {
        throw new Refusal(404, `No resource ${segment}`);
      }
      place = place ? this.navigate(place.set, place.found as Row, name) : { set: name, found: this.rows[name] };
      if (key === undefined) continue;
      // The comparison is strict, so a key must have the type of the ID: Products('1') does not
      // find the product 1.
      place.found = (place.found as Row[]).find(({ ID }) => ID === readLiteral(key)) ?? null;
      if (!place.found) throw new Refusal(404, `No entity ${segment}`);
    }
    return place!;
  }

  /**
   * Foreign keys are named after the singular of the set they point to. From a category to
   * Products, the rows with its ID as CategoryID are taken; from a product to Category, its own
   * CategoryID is looked up, and null finds nothing.
   */
  private navigate(from: string, row: Row, name: string): Place {
    if (name in SETS) {
      return { set: name, found: this.rows[name].filter((other) => other[`${singularOf(from)}ID`] === row.ID) };
    }
    const set = Object.keys(SETS).find((candidate) => singularOf(candidate) === name)!;
    return { set, found: this.rows[set].find(({ ID }) => ID === row[`${name}ID`]) ?? null };
  }

  private read(request: Received, { set, found }: Place, query: URLSearchParams): Answer {
    const list = (option: string) =>
      query
        .get(option)
        ?.split(",")
        .map((path) => path.trim());
    const present = (row: Row) => this.present(set, row, list("$expand") ?? [], list("$select"));
    if (!Array.isArray(found)) return found ? this.answerWithOne(request, present(found)) : noContent();

    const rows = select(found, query);
    // The total is taken after filtering but before paging, so it exceeds the number of entries
    // sent when $top or the page size cuts them.
    const count = query.get("$inlinecount") === "allpages" ? rows.length : undefined;
    const asked = page(rows, query);
    const entities = asked.slice(0, this.options.pageSize);
    // A link is added only if the page size has held entries back. With 5 products, a page size of
    // 2 and $top=4, two are sent and the link asks for $skip=2 and $top=2.
    const next = entities.length < asked.length ? this.linkBehind(request, query, entities.length) : undefined;
    // With "required", ETags appear in headers alone, and a list has no header for each entry.
    const withoutETag = (entity: Entity) =>
      this.options.etags === "required" ? { ...entity, etag: undefined } : entity;
    return answerWith(request, this.root, entities.map(present).map(withoutETag), { count, next });
  }

  /** Leads to what has been asked for, without the entries that are sent now. */
  private linkBehind({ url }: Received, query: URLSearchParams, sent: number): string {
    const rest = new URLSearchParams(query);
    rest.set("$skip", String(Number(query.get("$skip")) + sent));
    if (query.has("$top")) rest.set("$top", String(Number(query.get("$top")) - sent));
    return `${this.root}${url.split("?")[0]}?${rest}`;
  }

  private present(set: string, row: Row, expand: string[], selected?: string[]): Entity {
    const shape = SETS[set];
    // A path selects by its first segment, so Category/Name keeps the navigation Category. Without
    // $select everything is kept.
    const isSelected = (name: string) => selected?.some((path) => [name, "*"].includes(path.split("/")[0])) ?? true;
    // Takes the paths that begin with the name and cuts that segment off: for Products,
    // "Products/Supplier" leaves "Supplier", and "Products" itself leaves an empty text.
    const below = (paths: string[], name: string) =>
      paths.filter((path) => path.split("/")[0] === name).map((path) => path.slice(name.length + 1));
    const expanded = (name: string) => {
      const paths = below(expand, name);
      if (paths.length === 0) return undefined;
      const { set: target, found } = this.navigate(set, row, name);
      const inner = below(selected ?? [], name);
      // The target is sent whole if nothing below it is selected or if it is selected itself. With
      // $select=Name,Category/Name and $expand=Category, the category has only its name.
      const isWhole = inner.length === 0 || inner.includes("");
      const present = (other: Row) => this.present(target, other, paths, isWhole ? undefined : inner);
      return Array.isArray(found) ? found.map(present) : found && present(found);
    };
    const names = Object.keys(shape.properties).filter(isSelected);
    return {
      shape,
      key: keyOf(set, row),
      etag: this.etagOf(row),
      values: Object.fromEntries(names.map((name) => [name, row[name] ?? null])),
      navigations: Object.fromEntries(shape.navigations.filter(isSelected).map((name) => [name, expanded(name)])),
    };
  }

  private write(request: Received, method: string, { set, found }: Place): Answer {
    // POST needs a list to add to, and the other methods need a single row. An empty navigation
    // offers neither.
    if (!found || Array.isArray(found) !== (method === "POST")) throw new Refusal(405, `${method} is not allowed here`);
    const values = method === "DELETE" ? {} : readValues(request, SETS[set]);
    if (set === "Products" && values.Name === "") throw new Refusal(400, "A product needs a name", "Name");
    if (Array.isArray(found)) return this.create(request, set, values);

    // A missing If-Match counts as "*", which matches any state, unless the header is required;
    // then the change is refused with 428.
    const ifMatch = request.headers["if-match"] ?? (this.options.etags === "required" ? undefined : "*");
    if (!ifMatch) throw new Refusal(428, "Which state?");
    if (this.options.etags && ![this.etagOf(found), "*"].includes(ifMatch)) throw new Refusal(412, "Changed meanwhile");
    // The key goes back through the path walk, which expects decoded text, so it is left unencoded
    // here.
    const key = keyOf(set, found, String);
    if (method === "DELETE") {
      this.remove(key);
      return noContent();
    }
    // PUT replaces the entity, so properties that the body lacks become null; otherwise they keep
    // their values. The ID comes last, so that the body cannot change it.
    const base = method === "PUT" ? blankRow(set) : {};
    const changed = this.change(key, { ...base, ...values, ID: found.ID });
    return noContent(this.etagHeader(this.etagOf(changed)));
  }

  /** The service hands out the keys that are numbers, and none of them twice. */
  private create(request: Received, set: string, values: Row): Answer {
    const rows = this.rows[set];
    // Suppliers have texts as IDs, which the request must bring along. Elsewhere an ID in the body
    // is overridden by the next number.
    const ID = set === "Suppliers" ? values.ID : ++this.lastIds[set];
    const row = { ...blankRow(set), ...values, ID };
    rows.push(row);
    const { headers, body } = this.answerWithOne(request, this.present(set, row, []));
    return { status: 201, headers: { ...headers, Location: this.root + keyOf(set, row) }, body };
  }

  private answerWithOne(request: Received, entity: Entity): Answer {
    const { etags } = this.options;
    const answer = answerWith(
      request,
      this.root,
      etags === "header" || etags === "required" ? { ...entity, etag: undefined } : entity,
    );
    // The header takes its ETag from the entity as passed in, since the copy for the body may have
    // lost it.
    return { ...answer, headers: { ...answer.headers, ...this.etagHeader(entity.etag) } };
  }

  private etagHeader(etag?: string): Answer["headers"] {
    return etag && this.options.etags !== "body" ? { ETag: etag } : {};
  }

  private etagOf(row: Row): string | undefined {
    return this.options.etags ? `W/"${row.version ?? 0}"` : undefined;
  }
}

/**
 * Quotes are doubled before encoding: "O'Neil & Co" becomes Suppliers('O''Neil%20%26%20Co'). A
 * number stands without quotes, as in Products(1).
 */
function keyOf(set: string, { ID }: Row, encode: (text: string) => string = encodeURIComponent): string {
  return `${set}(${typeof ID === "string" ? encode(`'${ID.replaceAll("'", "''")}'`) : ID})`;
}

/**
 * Gives new and replaced rows every property of the type, so that a filter on one that was not
 * sent meets null instead of being refused as unknown.
 */
function blankRow(set: string): Row {
  return Object.fromEntries(Object.keys(SETS[set].properties).map((name) => [name, null]));
}
