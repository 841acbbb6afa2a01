import { declareClass, published } from "../../../base/classes";
import ManagedObject from "../../../base/ManagedObject";
import { log } from "../../../kit/log";
import { isObject } from "../../../kit/objects";
import { escapeRegExp } from "../../../kit/strings";
import { withoutQuery } from "../../../model/odata/urls";
import { memberOf, withTrailingSlash } from "../../../model/paths";
import type { Entry } from "../../../platform/odata/types";
import { serveInPage } from "../../../platform/pageServer";
import { TESTS, toJsonDate } from "./comparisons";
import {
  type BracketPair,
  type Chain,
  findGroup,
  hasGroup,
  readCondition,
  splitAtGroup,
  splitAtJunctions,
  withoutBrackets,
} from "./filterSyntax";
import { readDateLiteral } from "./keys";
import { loadSimulation, type Simulation } from "./mockData";
import { unquote } from "./quotedText";
import { ERROR_MESSAGES, refuse } from "./refusal";
import { selectMembers } from "./selection";
import { Service } from "./service";

/**
 * Stands in for an OData version 2 service inside the page: it reads and changes mock data in memory, in JSON or Atom,
 * request by request or in batches. Function imports are answered with 501.
 *
 * `$filter` knows comparisons of a property with a literal, `substringof`, `startswith` and `endswith`. "and" and "or"
 * have the same precedence and apply from left to right, except that a bracket binds all that follows it.
 */
@published
export default class MockServer extends declareClass(ManagedObject, "qel.ui.core.util.MockServer", {
  library: "qel.ui.core",
  properties: {
    /** The URL of the service. It is read by `start`. */
    rootUri: { type: "string" },
  },
}) {
  _oErrorMessages!: typeof ERROR_MESSAGES;
  private _oSimulation?: Simulation;
  private _fnStopServing?: () => void;

  override init(): void {
    this._oErrorMessages = { ...ERROR_MESSAGES };
  }

  override exit(): void {
    this.stop();
  }

  /**
   * Loads the metadata and the mock data synchronously, and drops earlier changes. Each entity set has the file
   * `<mockDataUrl>/<name of the set>.json`, with a list of entries or a service's answer; a set without one is empty.
   */
  simulate(metadataUrl: string | undefined, mockDataUrl?: string): this {
    this._oSimulation = loadSimulation(metadataUrl, mockDataUrl);
    return this;
  }

  /** Starts answering the page's requests below the root URI, which then no longer reach the network. */
  start(): this {
    this.stop();
    const rootUri = this.getRootUri();
    if (!rootUri) {
      log.error("MockServer: cannot start without a rootUri");
      return this;
    }
    const root = new URL(withTrailingSlash(withoutQuery(rootUri)), document.baseURI);
    this._fnStopServing = serveInPage(root, (request) => new Service(root, this, this._oSimulation).answer(request));
    return this;
  }

  /** Stops answering requests. The data stays as it is, for the next `start`. */
  stop(): this {
    this._fnStopServing?.();
    this._fnStopServing = undefined;
    return this;
  }

  isStarted(): boolean {
    return !!this._fnStopServing;
  }

  /** Returns the entries that satisfy a `$filter` expression. */
  _recursiveOdataQueryFilter(entries: Entry[], filter: string): Entry[] {
    const expression = this._trim(filter);
    const group = this._getBracketIndices(expression);
    if (group.start === 0 && group.end === expression.length - 1) {
      return this._recursiveOdataQueryFilter(entries, expression.slice(1, -1));
    }
    if (hasGroup(expression)) {
      const chain = splitAtGroup(expression, group);
      if (chain) return this._filterByChain(entries, chain);
      return this._getOdataQueryFilter(entries, this._trim(withoutBrackets(expression)));
    }
    const chain = splitAtJunctions(expression);
    return chain.rest.length > 0 ? this._filterByChain(entries, chain) : this._getOdataQueryFilter(entries, expression);
  }

  /** Returns the entries that satisfy one condition. The first entry alone decides whether the property exists. */
  _getOdataQueryFilter(entries: Entry[], text: string): Entry[] {
    if (entries.length === 0) return entries;
    const condition = readCondition(text);
    if (!condition) this._logAndThrowMockServerCustomError(400, this._oErrorMessages.INVALID_FILTER_QUERY_STATEMENT);

    const { operator, path, literal } = condition;
    const asksForNull = literal === "null" && (operator === "eq" || operator === "ne");
    const value = asksForNull ? null : this._readLiteral(literal);
    const slash = path.indexOf("/");
    const name = path.slice(slash + 1);
    const ownerOf = (entry: Entry) => (slash < 0 ? entry : memberOf(entry, path.slice(0, slash)));

    // A nested record that is null cannot tell which properties it would have.
    const firstOwner = ownerOf(entries[0]);
    if (firstOwner !== null && !(isObject(firstOwner) && Object.hasOwn(firstOwner, name))) {
      this._logAndThrowMockServerCustomError(400, this._oErrorMessages.PROPERTY_NOT_FOUND, name);
    }
    // Two properties cannot be compared: the second one's name would be taken for a text.
    if (Object.hasOwn(entries[0], literal)) {
      this._logAndThrowMockServerCustomError(400, this._oErrorMessages.INVALID_FILTER_QUERY_STATEMENT);
    }
    return entries.filter((entry) => TESTS[operator](memberOf(ownerOf(entry), name), value));
  }

  /** Returns new records with the members that a `$select` value names. */
  _getOdataQuerySelect(entries: Entry[], select: string): Entry[] {
    const pieces = select.split(",");
    if (pieces.includes("*")) return entries;
    const paths = pieces.map((piece) => this._trim(piece));
    const onMissing = (name: string) =>
      this._logAndThrowMockServerCustomError(404, this._oErrorMessages.RESOURCE_NOT_FOUND_FOR_SEGMENT, name);
    return entries.map((entry) => selectMembers(entry, paths, onMissing));
  }

  _getBracketIndices(text: string): BracketPair {
    return findGroup(text);
  }

  _trim(text: string): string {
    return text.trim();
  }

  _escapeStringForRegExp(text: string): string {
    return escapeRegExp(text);
  }

  _arrayUnique<T>(list: readonly T[]): T[] {
    return [...new Set(list)];
  }

  _isValidNumber(text: string): boolean {
    return /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text);
  }

  /** Converts a date literal to its JSON form: datetime'1970-01-01T00:00' becomes "/Date(0)/". */
  _getJsonDate(literal: string): string {
    const date = readDateLiteral(literal);
    if (!date) this._logAndThrowMockServerCustomError(400, this._oErrorMessages.INVALID_DATE, literal);
    return toJsonDate(date);
  }

  _logAndThrowMockServerCustomError(status: number, message: string, detail?: string): never {
    refuse(status, message, detail);
  }

  private _filterByChain(entries: Entry[], { first, rest }: Chain): Entry[] {
    let passed = this._recursiveOdataQueryFilter(entries, first);
    for (const { operator, operand } of rest) {
      if (operator === "and") passed = this._recursiveOdataQueryFilter(passed, operand);
      else passed = this._arrayUnique([...passed, ...this._recursiveOdataQueryFilter(entries, operand)]);
    }
    return passed;
  }

  /** Converts a literal to a value, whose type follows from the literal's form alone. */
  private _readLiteral(literal: string): unknown {
    if (literal.startsWith("datetime")) return this._getJsonDate(literal);
    if (literal === "true" || literal === "false") return literal === "true";
    return this._isValidNumber(literal) ? Number(literal) : (unquote(literal) ?? literal);
  }
}
