/** The values of a pattern's parameters in a hash. An optional one that the hash leaves out has no entry. */
export type RouteArguments = Record<string, string>;

export type RouteParameters = Record<string, string | number | boolean | null | undefined>;

interface Parameter {
  name: string;
  isOptional: boolean;
  /** The slash before an optional parameter, which may be left out with it. */
  lead: string;
}

const PARAMETER = /(\/?\{[^{}]+\?\}|\{[^{}]+\})/;

/** Literal text with parameters: "{id}" stands for text without a slash, and "{tab?}" for one that may be missing. */
export class RoutePattern {
  private readonly pieces: (string | Parameter)[];
  private readonly expression: RegExp;

  constructor(pattern: string) {
    this.pieces = pattern
      .split(PARAMETER)
      .map((text, index) => (index % 2 === 0 ? text : readParameter(text)))
      .filter((piece) => piece !== "");
    this.expression = new RegExp(`^/??${this.pieces.map(toExpression).join("")}/?$`);
  }

  /** Returns the parameters' values, or undefined unless the whole hash fits. It may have an extra slash at each end. */
  match(hash: string): RouteArguments | undefined {
    const values = this.expression.exec(hash)?.slice(1);
    if (!values) return undefined;
    const entries = this.getParameters().map(({ name }, index) => [name, values[index]]);
    return Object.fromEntries(entries.filter(([, value]) => value));
  }

  /** Returns the names of the required parameters that have no value. */
  findMissing(values: RouteParameters): string[] {
    return this.getParameters()
      .filter((parameter) => !parameter.isOptional && !textOf(parameter, values))
      .map(({ name }) => name);
  }

  /** Returns the names of the parameters whose values have a slash, at which a hash is taken apart. */
  findDivided(values: RouteParameters): string[] {
    return this.getParameters()
      .filter((parameter) => textOf(parameter, values).includes("/"))
      .map(({ name }) => name);
  }

  /** Builds a hash from the values, unencoded. An empty optional parameter keeps its slash if later ones follow. */
  fill(values: RouteParameters): string {
    const last = this.pieces.findLastIndex((piece) => typeof piece === "string" || textOf(piece, values));
    return this.pieces
      .slice(0, last + 1)
      .map((piece) => (typeof piece === "string" ? piece : piece.lead + textOf(piece, values)))
      .join("");
  }

  private getParameters(): Parameter[] {
    return this.pieces.filter((piece) => typeof piece !== "string");
  }
}

function readParameter(text: string): Parameter {
  const lead = text.startsWith("/") ? "/" : "";
  const isOptional = text.endsWith("?}");
  return { name: text.slice(lead.length + 1, isOptional ? -2 : -1), isOptional, lead };
}

function toExpression(piece: string | Parameter): string {
  if (typeof piece === "string") return piece.replace(/[^\w/]/g, "\\$&");
  return piece.isOptional ? `(?:${piece.lead}([^/]*))?` : "([^/]+)";
}

function textOf({ name }: Parameter, values: RouteParameters): string {
  return Object.hasOwn(values, name) ? String(values[name] ?? "") : "";
}

/** Hands each hash, also one it has seen before, to the first pattern that it fits. */
export class RouteMatcher {
  private readonly handlers = new Map<RoutePattern, (routeArguments: RouteArguments) => void>();

  constructor(private readonly onNoMatch: (hash: string) => void) {}

  add(pattern: RoutePattern, onMatch: (routeArguments: RouteArguments) => void): void {
    this.handlers.set(pattern, onMatch);
  }

  remove(pattern: RoutePattern): void {
    this.handlers.delete(pattern);
  }

  removeAll(): void {
    this.handlers.clear();
  }

  parse(hash: string): void {
    for (const [pattern, onMatch] of this.handlers) {
      const routeArguments = pattern.match(hash);
      if (routeArguments) return onMatch(routeArguments);
    }
    this.onNoMatch(hash);
  }
}
