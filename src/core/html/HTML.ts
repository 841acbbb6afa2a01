import { declareClass, type Optional, published } from "../../base/classes";
import { domById } from "../../kit/dom";
import { log } from "../../kit/log";
import { sanitizeHTML } from "../../kit/sanitize";
import { $, type ElementSet } from "../../platform/dom";
import Control from "../Control";
import { expectScrollLoss } from "../rendering/keptScroll";
import { findOldNode, removeNode } from "../rendering/markup";
import { PRESERVE_ATTRIBUTE } from "../rendering/preserveArea";
import RenderManager from "../rendering/RenderManager";
import RenderPrefixes from "../rendering/RenderPrefixes";

const NO_TOOLTIPS =
  "The qel.ui.core.HTML control doesn't support tooltips. Add the tooltip to the HTML content instead.";
const NO_STYLE_CLASSES =
  "The qel.ui.core.HTML control doesn't support custom style classes. Manage custom CSS classes in the HTML content instead.";

/** Puts a piece of markup into the control tree. Its DOM, with whatever was done to it, outlives renderings. */
@published
export default class HTML extends declareClass(Control, "qel.ui.core.HTML", {
  library: "qel.ui.core",
  properties: {
    /** One root element, without an id or with the control's. Text from outside must be escaped or sanitized. */
    content: { type: "string", group: "Misc", defaultValue: null },
    /** Whether a rendering puts the earlier DOM back, rather than parsing `content` again. */
    preferDOM: { type: "boolean", group: "Misc", defaultValue: true },
    /** Whether `content` is reduced to harmless HTML. */
    sanitizeContent: { type: "boolean", group: "Misc", defaultValue: false },
    /** Declared anew, so that an invisible control keeps its own placeholder. */
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
  },
  events: {
    /** The content is in the page. */
    afterRendering: { parameters: { isPreservedDOM: { type: "boolean" } } },
  },
}) {
  /** The top-level nodes of the content. The control's id leads to one of them at most. */
  private _oRoots?: ElementSet;

  override exit(): void {
    for (const root of this._getRoots()) removeNode(root);
    this._oRoots = undefined;
  }

  /** Returns the placeholder while there is one, and otherwise the content's root. */
  override getDomRef<Node extends HTMLElement = HTMLElement>(suffix?: string): Node | null {
    const id = suffix ? `${this.getId()}-${suffix}` : this.getId();
    return (domById(RenderPrefixes.Dummy + id) ?? domById(id)) as Node | null;
  }

  /** Replaces rendered content at once, without a rendering. Scripts in it do not run. */
  override setContent(content: Optional<string>): this {
    const sanitizes = this.getSanitizeContent();
    if (sanitizes) log.trace(`sanitizing HTML content for ${this.toString()}`);
    this.setProperty("content", sanitizes && content ? sanitizeHTML(content) : content, true);
    this._showNewContent();
    return this;
  }

  /**
   * Switches sanitizing on or off. Shown markup that the sanitizer objects to is replaced; the stored content stays.
   */
  override setSanitizeContent(sanitizes: Optional<boolean>): this {
    const before = this.getSanitizeContent();
    super.setSanitizeContent(sanitizes);
    if (!before && this._oRoots && this._getMarkup() !== (this.getContent() ?? "")) this._showNewContent();
    return this;
  }

  /** Shows the given nodes in place of the content. A rendering keeps them only with `preferDOM`. */
  setDOMContent(dom: Element | ArrayLike<Element>): this {
    const nodes = $(dom as ArrayLike<HTMLElement>);
    if (this._hasPlaceForContent()) {
      this._replaceDOM(nodes);
    } else {
      this._discardContent(nodes);
      nodes.appendTo(RenderManager.getPreserveAreaRef());
      this.getUIArea()?.invalidate();
      this._adopt(nodes);
    }
    return this;
  }

  override onBeforeRendering(): void {
    const root = findOldNode(this);
    if (this.getPreferDOM() && root) RenderManager.preserveContent(root, true, false);
  }

  override onAfterRendering(): void {
    if (!this.getVisible()) {
      // The rendering has taken only the root with the control's id out of the page.
      const area = RenderManager.getPreserveAreaRef();
      this._getRoots()
        .filter((_, node) => node.parentNode !== area)
        .appendTo(area);
      return;
    }

    // Further roots stay where they were, unless a rendering has replaced what is around them.
    const roots = this._getRoots().toArray();
    const preserved = $([...new Set([...roots, ...RenderManager.findPreservedContent(this.getId())])]);
    const isPreservedDOM = this.getPreferDOM() && preserved.length > 0;
    expectScrollLoss();
    if (isPreservedDOM) {
      this.$().replaceWith(preserved);
      this._adopt(preserved);
    } else {
      this._replaceDOM(parse(this._getMarkup(), { keepScripts: true }));
    }
    this.fireAfterRendering({ isPreservedDOM });
  }

  override setTooltip(tooltip: Optional<Control | string>): this {
    log.warning(NO_TOOLTIPS);
    return super.setTooltip(tooltip);
  }

  override hasStyleClass(name: string): boolean {
    log.warning(NO_STYLE_CLASSES);
    return super.hasStyleClass(name);
  }

  override addStyleClass(name: string, suppressRerendering?: boolean): this {
    log.warning(NO_STYLE_CLASSES);
    return super.addStyleClass(name, suppressRerendering);
  }

  override removeStyleClass(name: string, suppressRerendering?: boolean): this {
    log.warning(NO_STYLE_CLASSES);
    return super.removeStyleClass(name, suppressRerendering);
  }

  override toggleStyleClass(name: string, add?: boolean): this {
    log.warning(NO_STYLE_CLASSES);
    return super.toggleStyleClass(name, add);
  }

  /**
   * Returns the markup to show. It is sanitized here too, since it may have been stored before that was switched on.
   */
  private _getMarkup(): string {
    const content = this.getContent() ?? "";
    return this.getSanitizeContent() ? sanitizeHTML(content) : content;
  }

  /**
   * Returns whether the control has a node that content may replace. An invisible control's placeholder has to stay.
   */
  private _hasPlaceForContent(): boolean {
    const node = this.getDomRef();
    return node !== null && (this.getVisible() || node.id === this.getId());
  }

  private _showNewContent(): void {
    if (this._hasPlaceForContent()) {
      this._replaceDOM(parse(this._getMarkup(), { keepScripts: false }));
      return;
    }
    if (this._oRoots) this._discardContent();
    if (!this.getDomRef()) this.invalidate();
  }

  private _replaceDOM(nodes: ElementSet): void {
    const node = this.getDomRef();
    // The id may stand below a root.
    const place = $(
      this._getRoots()
        .toArray()
        .find((root) => root.contains(node)) ??
        node ??
        [],
    );
    this._discardContent(nodes.add(place));
    place.replaceWith(nodes);
    this._adopt(nodes);
  }

  /** Removes the earlier content from the page and from the preserve area, where a rendering would find it again. */
  private _discardContent(spared: ElementSet = $()): void {
    this._getRoots().add(RenderManager.findPreservedContent(this.getId())).not(spared).remove();
  }

  /**
   * Returns the top-level nodes of the content, without those that a rendering has removed or that another control has
   * been given.
   */
  private _getRoots(): ElementSet {
    const nodes = this._oRoots?.toArray() ?? [];
    const isOwn = (node: Node) =>
      node.isConnected && (!isElement(node) || node.getAttribute(PRESERVE_ATTRIBUTE) === this.getId());
    // A rendering preserves only elements, but the text between them belongs to the content too.
    return $(nodes.some(isOwn) ? nodes.filter((node: Node) => isOwn(node) || !isElement(node)) : []);
  }

  /** Marks new content as this control's, and gives its root the control's id. */
  private _adopt(nodes: ElementSet): void {
    this._oRoots = nodes;
    if (nodes.length === 0) {
      log.debug(`${this.toString()} is empty after rendering, setting bOutput to false`);
      this.bOutput = false;
      return;
    }
    this._warnOfUnsupportedRoots(nodes);

    const id = this.getId();
    RenderManager.markPreservableContent(nodes, id);
    const hasId = nodes
      .find("[id]")
      .addBack()
      .is((_, node) => node.id === id);
    if (!hasId) nodes.filter(":not([id])").first().attr("id", id);
  }

  private _warnOfUnsupportedRoots(nodes: ElementSet): void {
    const [id, contentId] = [this.getId(), nodes.attr("id")];
    if (nodes.length > 1) {
      log.warning(`[Unsupported Feature]: ${this.toString()} has rendered ${nodes.length} root nodes!`);
    } else if (contentId && contentId !== id) {
      log.warning(`[Unsupported Feature]: Id of HTML Control '${id}' does not match with content id '${contentId}'!`);
    }
  }
}

function isElement(node: Node): node is HTMLElement {
  return node.nodeType === Node.ELEMENT_NODE;
}

/** Parses markup into its nodes from the first element to the last. A text is never taken for a selector. */
function parse(markup: string, { keepScripts }: { keepScripts: boolean }): ElementSet {
  const nodes: Node[] = $.parseHTML(markup, keepScripts) ?? [];
  const first = nodes.findIndex(isElement);
  return $(first < 0 ? [] : (nodes.slice(first, nodes.findLastIndex(isElement) + 1) as HTMLElement[]));
}
