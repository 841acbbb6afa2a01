import { declareClass, type Optional, published } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import { removeNode } from "../../core/rendering/markup";
import { log } from "../../kit/log";
import { getOwn, setOwn } from "../../kit/objects";
import ChangeReason from "../../model/ChangeReason";
import { NAVIGATION_PARAMETERS, Navigator, type StackEntry } from "./navigator";
import { transitions } from "./transitions";
import type { TransitionFunction } from "./transitionSteps";

export type { NavContainerChild, PageShowEvent } from "./pageEvents";
export type { Transition, TransitionFunction } from "./transitionSteps";

const idOf = (page: Control | string) => (page instanceof Control ? page.getId() : page);

/**
 * Shows one of its pages at a time, and remembers the way to it. A navigation that is asked for during another one waits
 * for its turn. Pages and their delegates hear of it through the handlers of `NavContainerChild`.
 */
@published
export default class NavContainer extends declareClass(Control, "qel.m.NavContainer", {
  library: "qel.m",
  properties: {
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    /** Whether the container is shown. An invisible one renders nothing, not even a placeholder. */
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
    /** The transition for navigations that name none: "slide", "fade", "flip", "door", "show" or a custom one. */
    defaultTransitionName: { type: "string", group: "Appearance", defaultValue: "slide" },
  },
  defaultAggregation: "pages",
  aggregations: {
    /** The pages to navigate among. Any control can be a page. */
    pages: { type: "qel.ui.core.Control", multiple: true, singularName: "page" },
  },
  associations: {
    /** The page that is shown first; by default the first of `pages`. */
    initialPage: { type: "qel.ui.core.Control", multiple: false },
  },
  events: {
    /** A navigation is about to start. Preventing the default cancels it. */
    navigate: { allowPreventDefault: true, parameters: NAVIGATION_PARAMETERS },
    /** A navigation and its transition have ended. */
    afterNavigate: { parameters: NAVIGATION_PARAMETERS },
  },
}) {
  /** The transitions by name, shared by all containers. */
  static transitions = transitions;

  /** Registers a transition for all containers. Give its name a prefix, such as "c_". */
  static addCustomTransition = addCustomTransition;

  /** Registers a transition for all containers, like the static method of this name. */
  declare addCustomTransition: typeof addCustomTransition;

  /** The history of visited pages. The last entry is the current page. */
  declare _pageStack: StackEntry[];
  declare private _oNavigator: Navigator;
  /** True while bound pages are made anew, when the first one to be added is not the one to show. */
  declare private _bRebuilding?: boolean;

  override init(): void {
    this._pageStack = [];
    this._oNavigator = new Navigator(this);
  }

  override onBeforeRendering(): void {
    if (this.getVisible()) this._oNavigator.beforeRendering();
  }

  override onAfterRendering(): void {
    this._oNavigator.afterRendering();
  }

  override exit(): void {
    this._oNavigator.destroy();
  }

  /** Goes forward to one of the pages, which gets `data` with its show events. `parameters` are for the transition. */
  to(
    page: Control | string,
    transitionName?: Optional<string>,
    data?: Optional<object>,
    parameters?: Optional<object>,
  ): this {
    this._oNavigator.forward(this._createEntry(page, transitionName, data), parameters);
    return this;
  }

  /** Returns to the previous page, if there is one, reversing the transition that led to the current one. */
  back(backData?: Optional<object>, parameters?: Optional<object>): this {
    this._oNavigator.back(backData, parameters);
    return this;
  }

  /** Returns, in one step, to the latest visit of an earlier page. */
  backToPage(page: Control | string, backData?: Optional<object>, parameters?: Optional<object>): this {
    this._oNavigator.backTo(idOf(page), backData, parameters);
    return this;
  }

  /** Makes a page the target of the next `back`, as if it had been visited with that transition and that data. */
  insertPreviousPage(page: Control | string, transitionName?: Optional<string>, data?: Optional<object>): this {
    this._oNavigator.insertPrevious(this._createEntry(page, transitionName, data));
    return this;
  }

  /**
   * Runs `work` when the navigations asked for so far have changed the stack, so that it can rely on the current page.
   * @internal
   */
  _inTurn(work: () => void): void {
    this._oNavigator.inTurn(work);
  }

  /** Returns the page on screen, or the target of the running transition. */
  getCurrentPage(): Control | undefined {
    return this.getPage(this._ensurePageStackInitialized().at(-1)?.id) ?? undefined;
  }

  /** Returns the page to which `back` would lead. */
  getPreviousPage(): Control | undefined {
    return this.getPage(this._ensurePageStackInitialized().at(-2)?.id) ?? undefined;
  }

  getPage(id: Optional<string>): Control | null {
    return this.getPages().find((page) => page.getId() === id) ?? null;
  }

  /** Adds a page. One that is there already stays where it is. */
  override addPage(page: Optional<Control>): this {
    if (!page || (page.oParent === this && page.sParentAggregationName === "pages")) return this;
    return this._admitPage(page, () => this.addAggregation("pages", page, true));
  }

  /** Inserts a page. One that is there already moves only towards the end, as in any other aggregation. */
  override insertPage(page: Optional<Control>, index: number): this {
    if (!page) return this;
    return this._admitPage(page, () => {
      const position = this.indexOfPage(page);
      // A page that only changes its position keeps its place in the history.
      if (position >= 0) this.removeAggregation("pages", page, true);
      this.insertAggregation("pages", page, position < 0 ? index : Math.max(position, index - 1), true);
    });
  }

  override removePage(page: Control | string | number): Control | null {
    const removed = this.removeAggregation<Control>("pages", page);
    this._onPageRemoved(removed);
    return removed;
  }

  override removeAllPages(): Control[] {
    const pages = this.getPages();
    if (pages.length === 0) return [];
    for (const page of pages) this._onPageRemoved(page);
    this._forgetHistory();
    return this.removeAllAggregation<Control>("pages");
  }

  override destroyAggregation(name: string, suppressInvalidate?: boolean): this {
    if (name === "pages") this._forgetHistory();
    return super.destroyAggregation(name, suppressInvalidate);
  }

  /** Makes bound pages anew. The history goes on with the pages of the same ids, unless the context has changed. */
  updatePages(reason?: string): void {
    this._keepHistory(reason, () => this.updateAggregation("pages"));
  }

  /** Runs a rebuild of bound pages, which may be those of an owner. @internal */
  _keepHistory(reason: string | undefined, rebuild: () => void): void {
    const history = reason === ChangeReason.Context ? [] : this._pageStack;
    this._bRebuilding = history.length > 0;
    try {
      rebuild();
    } finally {
      this._bRebuilding = false;
    }
    if (history.length > 0) this._pageStack = history.filter(({ id }) => this.getPage(id));
  }

  /** Asks a service for the entries of bound pages. The present pages stay until the answer. */
  refreshPages(): void {
    this.refreshAggregation("pages");
  }

  /** Schedules a rendering, unless the change comes from a page that is not on screen. */
  override invalidate(origin?: ManagedObject): void {
    if (origin === this) return;
    const isPage = origin instanceof Control && this.indexOfPage(origin) >= 0;
    // Asking for the current page would settle it, before `initialPage` may have been set.
    const currentId = () => this._pageStack.at(-1)?.id ?? this._findInitialPage()?.getId();
    if (!isPage || origin.getId() === currentId()) this.forceInvalidation(origin);
  }

  /** Schedules a rendering, whichever page the change comes from. */
  forceInvalidation(origin?: ManagedObject): void {
    super.invalidate(origin);
  }

  _ensurePageStackInitialized(): StackEntry[] {
    const initialPage = this._pageStack.length === 0 && this._findInitialPage();
    if (initialPage) this._pageStack.push({ id: initialPage.getId() });
    return this._pageStack;
  }

  _onPageRemoved(page: Optional<Control>): void {
    if (!page) return;
    // The node goes first: without its classes the page would show until the container has rendered again.
    removeNode(page.getDomRef());
    page.removeStyleClass("qelMNavItemHidden").removeStyleClass("qelMNavItem");

    const stack = this._ensurePageStackInitialized();
    if (stack.at(-1)?.id === page.getId()) this._oNavigator.forgetShownPage();
    this._pageStack = stack.filter(({ id }) => id !== page.getId());
  }

  /**
   * Adds a page through `aggregate`. The page class is set afterwards, since the page's former container removes it.
   */
  private _admitPage(page: Control, aggregate: () => void): this {
    const wasEmpty = this._peekAggregation("pages").length === 0;
    aggregate();
    page.addStyleClass("qelMNavItem");

    if (wasEmpty && !this._bRebuilding && this.getDomRef()) {
      this._ensurePageStackInitialized();
      this.rerender();
    }
    return this;
  }

  private _findInitialPage(): Control | undefined {
    return this.getPage(this.getInitialPage()) ?? this.getPages().at(0);
  }

  private _createEntry(page: Control | string, transitionName: Optional<string>, data: Optional<object>): StackEntry {
    return { id: idOf(page), transition: transitionName || this.getDefaultTransitionName(), data };
  }

  private _forgetHistory(): void {
    this._pageStack = [];
    this._oNavigator.forgetShownPage();
  }
}

NavContainer.prototype.addCustomTransition = addCustomTransition;

function addCustomTransition<Owner extends object>(
  this: Owner,
  name: string,
  to: TransitionFunction,
  back: TransitionFunction,
): Owner {
  if (getOwn(transitions, name)) {
    log.warning(
      `Transition with name ${name} already exists in ${String(this)}. It is now being replaced by custom transition.`,
    );
  }
  setOwn(transitions, name, { to, back });
  return this;
}
