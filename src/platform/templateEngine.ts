import Handlebars from "handlebars";

export interface Argument {
  value: unknown;
  /** Whether it stands in the template itself, as opposed to coming from the data. */
  isLiteral: boolean;
}

/** One use of a tag: `{{name "subject" key=value}}`, or the same as a block. */
export interface TagCall<State> {
  subject: string;
  /** In the order in which they are written. */
  named: Map<string, Argument>;
  /** What the enclosing block handed down. */
  state: State;
  /** Renders the inside of the block with that data. */
  renderBlock(data: unknown, state: State): string;
  /** Renders what follows `{{else}}` in the block. */
  renderAlternative(): string;
}

/** What a tag returns is escaped; what a block returns is markup. */
export type Tag<State> = (call: TagCall<State>) => unknown;

/** Returned by a tag for output that the caller writes itself, when its place in the markup has come. */
export class Deferred {
  constructor(readonly write: () => void) {}
}

interface HelperOptions<State> extends Partial<Pick<Handlebars.HelperOptions, "fn" | "inverse">> {
  hash: Record<string, unknown>;
  data: { state: State };
  /** The path behind each argument; null for a literal. */
  ids: unknown[];
  hashIds: Record<string, unknown>;
}

/** Makes the engine tell a helper where each argument comes from. */
const COMPILE_OPTIONS: CompileOptions & { trackIds: boolean } = { trackIds: true };
/** Marks the place of deferred output. Escaped data cannot hold such a comment. */
const SLOT = /<!--slot (\d+)-->/;
const REFERENCES: Record<string, string> = { "&lt;": "<", "&gt;": ">", "&amp;": "&", "&nbsp;": "\u00a0" };

/** A text in the handlebars language, compiled once. A malformed one throws. */
export class CompiledTemplate {
  private readonly program: hbs.AST.Program;
  private readonly run: Handlebars.TemplateDelegate;

  constructor(text: string) {
    this.program = Handlebars.parse(text);
    this.run = Handlebars.compile(text, COMPILE_OPTIONS);
  }

  usesTag(name: string): boolean {
    let isUsed = false;
    const visitor = new Handlebars.Visitor();
    visitor.PathExpression = (path) => void (isUsed ||= path.original === name);
    visitor.accept(this.program);
    return isUsed;
  }

  /** Returns pieces of markup, and between them what the tags have deferred. */
  render<State>(data: unknown, tags: Record<string, Tag<State>>, state: State): (string | Deferred)[] {
    const slots: Deferred[] = [];
    const toHelper = (tag: Tag<State>) =>
      function (this: unknown, ...args: unknown[]): unknown {
        const result = tag(describeCall<State>(this, args));
        return result instanceof Deferred ? new Handlebars.SafeString(`<!--slot ${slots.push(result) - 1}-->`) : result;
      };

    const helpers = Object.fromEntries(Object.entries(tags).map(([name, tag]) => [name, toHelper(tag)]));
    return this.run(data, { helpers, data: { state } })
      .split(SLOT)
      .map((piece, index) => (index % 2 === 0 ? piece : (slots[Number(piece)] ?? "")));
  }
}

function describeCall<State>(currentData: unknown, args: unknown[]): TagCall<State> {
  const { hash, hashIds, ids, data, fn, inverse } = args.pop() as HelperOptions<State>;
  // The engine lists the named arguments from the last to the first.
  const names = Object.keys(hash).reverse();
  return {
    subject: String(toArgument(args[0], ids[0]).value ?? ""),
    named: new Map(names.map((name) => [name, toArgument(hash[name], hashIds[name])])),
    state: data.state,
    renderBlock: (inner, state) => fn?.(inner, { data: { ...Handlebars.createFrame(data), state } }) ?? "",
    renderAlternative: () => inverse?.(currentData) ?? "",
  };
}

/** Describes an argument. Decodes character references in a literal, which a template taken from the page has. */
function toArgument(value: unknown, path: unknown): Argument {
  const isLiteral = path === null;
  if (!isLiteral || typeof value !== "string") return { value, isLiteral };
  return { value: value.replace(/&\w+;/g, (reference) => REFERENCES[reference] ?? reference), isLiteral };
}
