import type Control from "../../core/Control";
import { followControl } from "../../core/control/followedControl";
import type CoreElement from "../../core/Element";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { getOwn } from "../../kit/objects";
import { leaveSecondTapOut } from "../../platform/gestures/secondTap";
import type NavContainer from "./NavContainer";
import { type Arrival, PageEvents } from "./pageEvents";
import { commitTypedText, findFocused, handFocusOver } from "./pageFocus";
import { StepQueue } from "./stepQueue";
import { transitions } from "./transitions";
import { restyle, type Transition } from "./transitionSteps";

export interface StackEntry {
  id: string;
  /** The name of the transition by which the page was reached, and by which it is left backwards. */
  transition?: string | null;
  data?: object | null;
  /** Finds the control that had the focus when the page was left, if any had it. */
  findFocused?: () => CoreElement | undefined;
}

interface Request {
  isBack: boolean;
  /** Returns the entry to go to, or undefined if there is none. Called when the request's turn has come. */
  findTarget(stack: StackEntry[]): StackEntry | undefined;
  backData?: object | null;
  parameters?: object | null;
}

interface Navigation extends Request {
  from: Control;
  to: Control;
  fromEntry: StackEntry;
  toEntry: StackEntry;
  arrival: Arrival;
}

/** Carries out the navigations of one container, one at a time: the stack, the transition, the events and the focus. */
export class Navigator {
  private readonly _oQueue = new StepQueue();
  private readonly _oEvents: PageEvents;
  /** The page that was last told that it is being shown. */
  private _oShownPage?: Control;
  /** The show events' data for a page that will appear with the container's next rendering, without a transition. */
  private _oPendingArrival?: Arrival;

  constructor(private readonly _oContainer: NavContainer) {
    this._oEvents = new PageEvents(_oContainer);
  }

  forward(entry: StackEntry, parameters?: object | null): void {
    const findTarget = (stack: StackEntry[]) => {
      if (entry.id !== stack.at(-1)?.id) return entry;
      this._warn(`Cannot navigate to the page '${entry.id}': it is the current page.`);
      return undefined;
    };
    this._request({ isBack: false, findTarget, parameters });
  }

  back(backData?: object | null, parameters?: object | null): void {
    this._request({ isBack: true, findTarget: (stack) => stack.at(-2), backData, parameters });
  }

  backTo(pageId: string, backData?: object | null, parameters?: object | null): void {
    const findTarget = (stack: StackEntry[]) => {
      const entry = stack.slice(0, -1).findLast(({ id }) => id === pageId);
      if (!entry) this._warn(`Cannot go back to the page '${pageId}': it is not among the previous pages.`);
      return entry;
    };
    this._request({ isBack: true, findTarget, backData, parameters });
  }

  insertPrevious(entry: StackEntry): void {
    this.inTurn(() => {
      const stack = this._oContainer._ensurePageStackInitialized();
      if (stack.length > 0) stack.splice(-1, 0, entry);
      else this._warn(`Cannot insert the page '${entry.id}' before the current page: there is none.`);
    });
  }

  inTurn(work: () => void): void {
    this._oQueue.inTurn(work);
  }

  beforeRendering(): void {
    const container = this._oContainer;
    // A handler may navigate on, which makes another page the current one.
    for (let page = container.getCurrentPage(); page && page !== this._oShownPage; page = container.getCurrentPage()) {
      this._oShownPage = page;
      this._oPendingArrival ??= { data: container._pageStack.at(-1)?.data ?? {}, backData: {} };
      try {
        this._oEvents.beforeShow(page, this._oPendingArrival);
      } catch (error) {
        // The error ends this rendering, so it takes another one to bring the page on screen.
        queueMicrotask(() => container.forceInvalidation());
        throw error;
      }
    }
  }

  afterRendering(): void {
    const arrival = this._oPendingArrival;
    this._oPendingArrival = undefined;
    if (arrival && this._oShownPage) this._oEvents.afterShow(this._oShownPage, arrival);
  }

  /** Forgets which page is shown. Called when the current page has been removed from the container. */
  forgetShownPage(): void {
    this._oShownPage = this._oPendingArrival = undefined;
  }

  destroy(): void {
    this._oQueue.clear();
    this.forgetShownPage();
  }

  private _request(request: Request): void {
    this._oQueue.add((done) => {
      const navigation = this._plan(request);
      if (navigation) commitTypedText(navigation.from);
      if (navigation && this._mayStart(navigation)) this._navigate(navigation, done);
      else done();
    });
  }

  private _plan(request: Request): Navigation | undefined {
    const stack = this._oContainer._ensurePageStackInitialized();
    const toEntry = request.findTarget(stack);
    if (!toEntry) return undefined;

    const from = this._oContainer.getCurrentPage();
    const to = this._oContainer.getPage(toEntry.id);
    if (!from || !to) {
      this._warn(`Cannot navigate to the page '${toEntry.id}': it is not one of the container's pages.`);
      return undefined;
    }
    const arrival = { data: toEntry.data ?? {}, backData: request.backData ?? {} };
    return { ...request, from, to, fromEntry: stack[stack.length - 1], toEntry, arrival };
  }

  /** Fires `navigate` and tells whether to go on: a listener may cancel the navigation or remove its target. */
  private _mayStart(navigation: Navigation): boolean {
    return this._oContainer.fireNavigate(describe(navigation)) && navigation.to.getParent() === this._oContainer;
  }

  private _navigate(navigation: Navigation, done: () => void): void {
    const { from, to, fromEntry, toEntry, isBack } = navigation;
    if (from !== to) leaveSecondTapOut();
    const stack = this._oContainer._pageStack;
    const formerStack = [...stack];
    if (isBack) stack.length = stack.indexOf(toEntry) + 1;
    else stack.push(toEntry);
    const focused = findFocused(from);
    fromEntry.findFocused = focused && followControl(focused);

    // Removing a page can leave two entries of another one on top of each other.
    if (from !== to && this._isOnScreen(from)) {
      this._prepareTransition(navigation, formerStack);
      return this._runTransition(navigation, done);
    }
    if (from !== to) this._switchOffScreen(navigation);
    this._oContainer.fireAfterNavigate(describe(navigation));
    done();
  }

  private _isOnScreen(page: Control): boolean {
    return page === this._oShownPage && !this._oPendingArrival && this._oContainer.getDomRef() !== null;
  }

  /** Changes pages without a transition, while the old page is not on screen. The next rendering shows the new one. */
  private _switchOffScreen({ arrival }: Navigation): void {
    const shown = this._oShownPage;
    this._oShownPage = undefined;
    this._oPendingArrival = arrival;
    if (this._oContainer.getDomRef()) this._oContainer.forceInvalidation();
    if (!shown) return;
    this._oEvents.beforeHide(shown);
    this._oEvents.afterHide(shown);
  }

  /** Sends the before-events and renders the target hidden. If either throws, the page on screen stays current. */
  private _prepareTransition({ from, to, arrival }: Navigation, formerStack: StackEntry[]): void {
    this._oShownPage = to;
    try {
      this._oEvents.beforeHide(from);
      this._oEvents.beforeShow(to, arrival);
      this._renderHidden(to);
    } catch (error) {
      this._oShownPage = from;
      this._oContainer._pageStack = formerStack.filter(({ id }) => this._oContainer.getPage(id));
      throw error;
    }
  }

  /** Runs the transition and concludes the navigation. If a custom transition throws, the pages change without one. */
  private _runTransition(navigation: Navigation, done: () => void): void {
    const { from, to, fromEntry, toEntry, isBack, parameters } = navigation;
    let isOver = false;
    const onEnd = () => {
      if (isOver || this._oContainer.bIsDestroyed) return;
      isOver = true;
      try {
        this._conclude(navigation);
      } finally {
        done();
      }
    };
    const run = isBack ? this._transitionOf(fromEntry).back : this._transitionOf(toEntry).to;
    try {
      run.call(this._oContainer, from, to, onEnd, parameters ?? {});
    } catch (error) {
      if (!isOver) transitions.show.to.call(this._oContainer, from, to, onEnd, {});
      throw error;
    }
  }

  /**
   * Renders a page that has no DOM yet and hides it. It is laid out off screen first, so that its controls can measure
   * themselves.
   */
  private _renderHidden(page: Control): void {
    const root = this._oContainer.getDomRef();
    if (root && !root.contains(page.getDomRef())) {
      restyle(page, { add: ["Rendering"], remove: ["Hidden"] });
      getCore().createRenderManager().render(page, root);
    }
    restyle(page, { add: ["Hidden"], remove: ["Rendering"] });
  }

  private _transitionOf(entry: StackEntry): Transition {
    const name = entry.transition || this._oContainer.getDefaultTransitionName();
    const transition = getOwn(transitions, name);
    if (!transition) this._warn(`There is no transition named '${name}'. The pages slide instead.`);
    return transition ?? transitions.slide;
  }

  private _conclude(navigation: Navigation): void {
    const { from, to, fromEntry, toEntry, arrival } = navigation;
    const container = this._oContainer;

    // If one of the two has been removed meanwhile, the page left must not stay hidden, here or elsewhere.
    if (from.getParent() !== container || from === container.getCurrentPage()) restyle(from, { remove: ["Hidden"] });
    else this._oEvents.afterHide(from);

    if (to === this._oShownPage) {
      // A popup from which the user has navigated may have given the focus back to the former page meanwhile.
      if (fromEntry.findFocused || findFocused(from)) handFocusOver(from, to, toEntry.findFocused?.());
      this._oEvents.afterShow(to, arrival);
    }
    container.fireAfterNavigate(describe(navigation));
  }

  private _warn(message: string): void {
    log.warning(message, this._oContainer.toString());
  }
}

/** The parameters of all navigation events. */
export const NAVIGATION_PARAMETERS = {
  from: { type: "qel.ui.core.Control" },
  fromId: { type: "string" },
  to: { type: "qel.ui.core.Control" },
  toId: { type: "string" },
  isBack: { type: "boolean" },
};

function describe({ from, to, isBack }: Navigation) {
  return { from, fromId: from.getId(), to, toId: to.getId(), isBack };
}
