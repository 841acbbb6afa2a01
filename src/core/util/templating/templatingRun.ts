/*
 * Carries out the templating instructions of an XML tree in place and replaces bound attributes by
 * their values. `visitNode` walks the tree: it hands an instruction to its handler, inlines XML
 * fragments, and otherwise resolves attributes before going on to the children. Handlers process
 * content while it still has a parent and then move it before the instruction, which serves as the
 * anchor until it is removed. A `with` or `repeat` opens an inner scope, so its models and
 * contexts end with its content. Wrong structure or unknown names end the run with an exception,
 * whereas a failing formatter is only logged.
 */
import BindingParser, { type ParsedBinding } from "../../../base/BindingParser";
import { isA } from "../../../base/classes";
import { isElement } from "../../../kit/dom";
import { getObject, isPlainObject } from "../../../kit/objects";
import type Model from "../../../model/Model";
import { isCoreElement, localName, TEMPLATE_NAMESPACE } from "../../declarative/xmlNodes";
import XMLTemplateProcessor from "../../declarative/XMLTemplateProcessor";
import { Reporter } from "./reporter";
import { RepeatScope, type TemplatingSettings, UNBOUND, WithScope } from "./scopes";

/**
 * The limit for a fragment that includes itself below a `with` or `repeat`, in case its data never ends the recursion.
 */
const MAX_FRAGMENT_DEPTH = 200;

/**
 * The pair passes from `resolvePath` through `askHelper` to the new scope. A helper may replace
 * the path alone or both members.
 */
interface ModelPath {
  model: Model;
  path: string;
}

/** One pass over a tree. An instruction puts what it produces before itself, already processed, and then leaves. */
export class TemplatingRun {
  private readonly reporter: Reporter;
  /**
   * Holds the loaded originals by name. They must stay unprocessed, so only copies of them go into
   * the tree.
   */
  private readonly fragments = new Map<string, Element>();
  /**
   * Counts the fragments being inlined across all scopes, since a scope's own set starts empty at
   * each `with` or `repeat`.
   */
  private fragmentDepth = 0;

  constructor(
    private readonly settings: TemplatingSettings,
    caller: string,
  ) {
    this.reporter = new Reporter(caller);
  }

  process(root: Element): void {
    // There is no place for what such a root would produce.
    const replacesItself = isInstruction(root) || isXMLFragment(root);
    // With a parent element such a root is fine, because its products can be placed before it
    // there.
    if (replacesItself && !root.parentElement) throw this.reporter.error("Unexpected tag ", root);

    const { models, bindingContexts } = this.settings;
    // Only these two settings reach the scope. Formatters ask for the others through `getSetting`.
    const scope = new WithScope({ models, bindingContexts });
    try {
      this.visitNode(root, scope);
    } finally {
      // Needed after an exception too, because `nest` does not get to its own `destroyChild` when
      // its work throws.
      scope.destroy();
    }
  }

  private visitNode(node: Node, scope: WithScope): void {
    if (!isElement(node)) return;
    // The handler alone decides whether the content is visited and in which scope. The
    // instruction's own attributes are not resolved here, since handlers need the binding and not
    // its value.
    if (isInstruction(node)) return this.carryOut(node, scope);

    // After inlining, the two calls below work on an element that has already left the tree. After
    // a cycle it still stands there, and its attributes are resolved.
    if (isXMLFragment(node)) this.templateFragment(node, scope);
    this.visitAttributes(node, scope);
    this.visitChildNodes(node, scope);
  }

  private carryOut(instruction: Element, scope: WithScope): void {
    switch (localName(instruction)) {
      case "if":
        this.templateIf(instruction, scope);
        break;
      case "repeat":
        this.templateRepeat(instruction, scope);
        break;
      case "with":
        this.templateWith(instruction, scope);
        break;
      default:
        // This also catches a `then`, `elseif` or `else` that stands outside a proper `if`.
        throw this.reporter.error("Unexpected tag ", instruction);
    }
    // Must come last, as the handlers insert their results before this element.
    instruction.remove();
  }

  private visitAttributes(element: Element, scope: WithScope): void {
    // Iterates over a copy, because resolving an attribute may remove it from the live list.
    for (const attribute of Array.from(element.attributes)) this.resolveAttributeBinding(element, attribute, scope);
  }

  private visitChildNodes(parent: Element, scope: WithScope): void {
    // The copy keeps the walk away from nodes that instructions insert meanwhile, which are
    // already processed. The last child goes first, so formatters, helpers and errors also come in
    // that order.
    for (const child of Array.from(parent.childNodes).reverse()) this.visitNode(child, scope);
  }

  /** Processes the children of `parent`, and moves them before `target`. */
  private liftChildNodes(parent: Element, scope: WithScope, target = parent): void {
    // Processing has to precede the move, since the context of the content is the given scope.
    // Moving the first child again and again keeps the order.
    this.visitChildNodes(parent, scope);
    while (parent.firstChild) target.before(parent.firstChild);
  }

  private getAny(scope: WithScope, binding: ParsedBinding): unknown {
    return scope.evaluate(binding, this.settings);
  }

  /**
   * Replaces a bound attribute by its value. Without a value the attribute is removed, which leaves the setting at its
   * default.
   */
  private resolveAttributeBinding(element: Element, attribute: Attr, scope: WithScope): void {
    const binding = BindingParser.complexParser(attribute.value);
    if (!binding) return;
    try {
      const value = this.getAny(scope, binding);
      // An unknown model leaves the attribute untouched, so the binding is still there for whoever
      // reads the finished tree. Null and undefined remove it, but 0, false and "" are written as
      // text.
      if (value == null) element.removeAttributeNode(attribute);
      else if (value !== UNBOUND) attribute.value = toAttributeText(value);
    } catch (error) {
      this.reporter.debug("Error in formatter of ", element, error);
    }
  }

  private performTest(element: Element, scope: WithScope): boolean {
    // A missing `test` is treated like an empty one: it warns and does not hold.
    const test = element.getAttribute("test") ?? "";
    const binding = BindingParser.complexParser(test);
    if (!binding) {
      this.reporter.warn("Constant test condition in ", element);
      return holds(test);
    }
    try {
      const value = this.getAny(scope, binding);
      if (value !== UNBOUND) return holds(value);
      this.reporter.warn("Binding not ready in ", element);
    } catch (error) {
      this.reporter.warn("Error in formatter of ", element, error);
    }
    return false;
  }

  private templateIf(element: Element, scope: WithScope): void {
    // In the simple form the `if` itself is the only branch. Otherwise the first branch is `then`,
    // and its condition is the `test` of the `if`.
    const [first, ...alternatives] = this.getIfChildren(element) ?? [element];
    const branch = this.performTest(element, scope)
      ? first
      : alternatives.find((each) => isInstruction(each, "else") || this.performTest(each, scope));
    // The target is the `if` and not the branch, because the branch disappears together with it.
    if (branch) this.liftChildNodes(branch, scope, element);
  }

  /** Returns the branches of an `if` that begins with `then`; undefined for one of the simple form. */
  private getIfChildren(element: Element): Element[] | undefined {
    const branches = Array.from(element.children);
    if (!branches[0] || !isInstruction(branches[0], "then")) return undefined;

    const { prefix } = element;
    // The index counts from the second branch, so it is also the position of the branch before.
    // With `then`, `else`, `else`, the last one has index 1, finds an `else` there, and is
    // refused.
    for (const [previous, branch] of branches.slice(1).entries()) {
      if (isInstruction(branches[previous], "else")) {
        throw this.reporter.error(`Expected </${prefix}:if>, but instead saw `, branch);
      }
      if (!isInstruction(branch, "elseif") && !isInstruction(branch, "else")) {
        throw this.reporter.error(`Expected <${prefix}:elseif> or <${prefix}:else>, but instead saw `, branch);
      }
    }
    return branches;
  }

  private templateRepeat(element: Element, outer: WithScope): void {
    const binding = BindingParser.complexParser(element.getAttribute("list") ?? "");
    const variable = this.readVariable(element);
    const path = binding?.path;
    // Refuses plain text as well as a composite binding, which has parts but no single path.
    if (path === undefined) throw this.reporter.error("Missing binding for ", element);

    outer.nest(new RepeatScope(), (scope) => {
      const { modelName, list } = scope.obtainList({ ...binding, path });
      if (!list) throw this.reporter.error(`Missing model '${modelName}' in `, element);

      const contexts = list.getContexts();
      // Without `var`, the items take over the list's own model name and so hide its outer context
      // inside the loop.
      scope.setModel(list.getModel(), variable ?? modelName);
      for (const [index, context] of contexts.entries()) {
        // Processing uses up the content, so copies are made while the original is intact, and the
        // original serves the last row. Three rows need two copies; with no rows the content is
        // never visited.
        const content = index === contexts.length - 1 ? element : copyOf(element);
        scope.setBindingContext(context, variable ?? modelName);
        this.liftChildNodes(content, scope, element);
      }
    });
  }

  private templateWith(element: Element, outer: WithScope): void {
    const variable = this.readVariable(element);
    const helperName = element.getAttribute("helper");
    const writtenPath = element.getAttribute("path");
    if (writtenPath === null) throw this.reporter.error("Missing path for ", element);

    outer.nest(new WithScope(), (scope) => {
      if (variable || helperName) {
        // The braces let the parser split the text: `m>items` gives the model `m` and the path
        // `items`.
        const { model: modelName, path: localPath } = BindingParser.simpleParser(`{${writtenPath}}`)!;
        const resolved = this.resolvePath(element, outer, modelName, localPath);
        const { model, path } = helperName ? this.askHelper(element, helperName, resolved) : resolved;
        // The model has to be set under the new name too, or the binding to the variable would
        // find none.
        scope.setModel(model, variable ?? modelName).bindObject({ model: variable ?? modelName, path });
      } else {
        // Without a variable or helper the path stays relative to the enclosing context: `1`
        // inside `items` means `/items/1`.
        scope.bindObject(writtenPath);
      }
      this.liftChildNodes(element, scope);
    });
  }

  private readVariable(element: Element): string | undefined {
    const variable = element.getAttribute("var");
    if (variable === "") throw this.reporter.error("Missing variable name for ", element);
    return variable ?? undefined;
  }

  private resolvePath(element: Element, scope: WithScope, modelName?: string, localPath?: string): ModelPath {
    const model = scope.getModel(modelName);
    if (!model) throw this.reporter.error(`Missing model '${modelName}' in `, element);
    // A relative path without a context gives no result, as does `bare>x` in the tests.
    const path = model.resolve(localPath, scope.getBindingContext(modelName));
    if (!path) throw this.reporter.error("Cannot resolve path for ", element);
    return { model, path };
  }

  /**
   * Calls the `helper` of a `with` with a context. It may return another context, a path in the same model, or nothing.
   */
  private askHelper(element: Element, helperName: string, { model, path }: ModelPath): ModelPath {
    const helper = getObject(helperName);
    if (typeof helper !== "function") throw this.reporter.error("Cannot resolve helper for ", element);

    const result: unknown = helper(model.createBindingContext(path));
    if (result === undefined) return { model, path };
    if (isA(result, "qel.ui.model.Context")) return { model: result.getModel(), path: result.getPath() };
    // A string replaces the path only and is not resolved against the old one.
    if (typeof result === "string" && result) return { model, path: result };
    throw this.reporter.error(`Illegal helper result '${String(result)}' in `, element);
  }

  private templateFragment(element: Element, scope: WithScope): void {
    const name = element.getAttribute("fragmentName") ?? "";
    const root = this.loadFragment(name);
    // Only the same scope counts as a cycle. Below a `with` or `repeat` the context may differ, so
    // recursion can end by itself, and the depth limit covers the rest.
    if (scope.oOpenFragments.has(name)) return this.reporter.reportCycle(element, name);
    if (this.fragmentDepth === MAX_FRAGMENT_DEPTH) throw this.reporter.error("Fragments nest too deeply in ", element);

    // The name stays open while the content is processed, because nested includes come back to
    // this method. It is released afterwards, so siblings may include the same fragment.
    scope.oOpenFragments.add(name);
    this.fragmentDepth++;
    if (isCoreElement(root, "FragmentDefinition")) {
      this.liftChildNodes(root, scope, element);
    } else {
      // Gives the root a parent, without which a root that is itself an instruction could not put
      // its results anywhere.
      element.append(root);
      this.liftChildNodes(element, scope);
    }
    element.remove();
    this.fragmentDepth--;
    scope.oOpenFragments.delete(name);
  }

  /** Returns a fresh copy of a fragment in a document of its own. The file is fetched once in a run. */
  private loadFragment(name: string): Element {
    const original = this.fragments.get(name) ?? XMLTemplateProcessor.loadTemplate(name, "fragment");
    this.fragments.set(name, original);
    return new Document().appendChild(copyOf(original));
  }
}

function isInstruction(element: Element, name?: string): boolean {
  // Goes by namespace and not by prefix, so a document may choose any prefix.
  return element.namespaceURI === TEMPLATE_NAMESPACE && (!name || localName(element) === name);
}

function isXMLFragment(element: Element): boolean {
  return isCoreElement(element, "Fragment") && element.getAttribute("type") === "XML";
}

function copyOf(element: Element): Element {
  return element.ownerDocument.importNode(element, true);
}

function holds(value: unknown): boolean {
  // The text "false" fails although it is a non-empty string, while the text "0" holds.
  return Boolean(value) && value !== "false";
}

/**
 * Turns a value into an attribute's text. A plain object becomes JSON, as a view reads a property of the type "object".
 */
function toAttributeText(value: unknown): string {
  // Escaping keeps the braces of the JSON from being parsed as a binding. Strings are not escaped,
  // so a formatter can return a binding.
  return isPlainObject(value) ? BindingParser.complexParser.escape(JSON.stringify(value)) : String(value);
}
