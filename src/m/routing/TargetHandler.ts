import { declareClass, isA, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import History from "../../core/routing/History";
import Device from "../../kit/Device";
import { log } from "../../kit/log";
import InstanceManager from "../instanceManager/InstanceManager";
import type NavContainer from "../navigation/NavContainer";
import type SplitContainer from "../split/SplitContainer";
import type { DirectionInfo, NavigationParameters } from "./navigationRequests";

type PageContainer = NavContainer | SplitContainer;

interface Navigation {
  container: PageContainer;
  request: NavigationParameters;
  viewId: string;
  isMaster: boolean;
}

/**
 * Turns the displays of targets into navigations of navigation containers and split containers. Requests wait until
 * `navigate`, which moves each container, or each area of one, at most once.
 */
@published
export default class TargetHandler extends declareClass(BaseObject, "qel.m.routing.TargetHandler") {
  _aQueue: NavigationParameters[] = [];
  _bCloseDialogs: boolean;
  /** The level of the last navigation. */
  _iCurrentViewLevel?: number;

  constructor(closeDialogs = true) {
    super();
    this._bCloseDialogs = Boolean(closeDialogs);
  }

  /** Sets whether `navigate` closes the open popovers and dialogs. */
  setCloseDialogs(closeDialogs: boolean): this {
    this._bCloseDialogs = Boolean(closeDialogs);
    return this;
  }

  getCloseDialogs(): boolean {
    return this._bCloseDialogs;
  }

  /** Queues a request for the next `navigate`. */
  addNavigation(request: NavigationParameters): void {
    this._aQueue.push(request);
  }

  /** Closes open dialogs if so configured, and carries out the queued requests in the direction that `info` gives. */
  navigate(info: DirectionInfo): void {
    const navigations = this._createResultingNavigations(info.navigationIdentifier);
    this._closeDialogs();
    for (const navigation of navigations) {
      const backwards = this._getDirection(info);
      areaOf(navigation)._inTurn(() => this._applyNavigationResult(navigation, backwards));
    }
  }

  /** Tells whether the navigation leads backwards, and remembers its view level for the next call. */
  _getDirection({ viewLevel, direction, askHistory }: DirectionInfo): boolean {
    const previousLevel = this._iCurrentViewLevel;
    this._iCurrentViewLevel = viewLevel;

    if (direction === "Backwards") return true;
    if (isLevel(viewLevel) && isLevel(previousLevel) && viewLevel !== previousLevel) return viewLevel < previousLevel;
    return Boolean(askHistory) && History.getInstance().getDirection() === "Backwards";
  }

  /**
   * Turns the queued requests into navigations and empties the queue. The last request for a container or area wins,
   * unless it asks to preserve the page shown there.
   */
  _createResultingNavigations(currentIdentifier: string | undefined): Navigation[] {
    const navigations: Navigation[] = [];
    for (const navigation of this._aQueue.splice(0).flatMap(toNavigation)) {
      const { container, isMaster } = navigation;
      const hasOneArea = !isSplitContainer(container) || Device.system.phone;
      const earlier = navigations.findIndex(
        (other) => other.container === container && (hasOneArea || other.isMaster === isMaster),
      );
      const mustReplace = hasOneArea && earlier >= 0;
      if (!mustReplace && preservesPage(navigation, currentIdentifier)) continue;

      if (earlier >= 0) navigations.splice(earlier, 1);
      navigations.push(navigation);
    }
    return navigations;
  }

  _applyNavigationResult({ container, request, viewId, isMaster }: Navigation, backwards: boolean): void {
    const subject = `navigation to view with id: ${viewId}`;
    if (container.getCurrentPage(isMaster)?.getId() === viewId) {
      log.info(
        `${subject} is skipped since it already is displayed by its targetControl`,
        "qel.m.routing.TargetHandler",
      );
      return;
    }
    log.info(`${subject} the targetControl is ${container.getId()} backwards is ${backwards}`);

    const { eventData, transitionParameters } = request;
    const transition = request.transition || "";
    if (!backwards) {
      container.to(viewId, transition, eventData, transitionParameters);
      return;
    }
    const isPrevious = container.getPreviousPage(isMaster)?.getId() === viewId;
    if (!isPrevious) container.insertPreviousPage(viewId, transition, eventData);
    container.backToPage(viewId, eventData, transitionParameters);
  }

  _closeDialogs(): void {
    if (!this._bCloseDialogs) return;
    if (InstanceManager.hasOpenPopover()) InstanceManager.closeAllPopovers();
    if (InstanceManager.hasOpenDialog()) InstanceManager.closeAllDialogs();
  }
}

function isLevel(level: unknown): level is number {
  return typeof level === "number" && !Number.isNaN(level);
}

function isSplitContainer(control: unknown): control is SplitContainer {
  return isA(control, "qel.m.SplitContainer");
}

function isPageContainer(control: unknown): control is PageContainer {
  return isA(control, "qel.m.NavContainer") || isSplitContainer(control);
}

function areaOf({ container, isMaster }: Navigation): NavContainer {
  if (!isSplitContainer(container)) return container;
  return isMaster ? container._oMasterNav : container._oDetailNav;
}

/**
 * Returns the navigation for a request as a list of one. The list is empty if the request has no view or its container
 * cannot navigate.
 */
function toNavigation(request: NavigationParameters): Navigation[] {
  const { targetControl: container, view } = request;
  if (!view || !isPageContainer(container)) return [];
  const viewId = view.getId();
  const isMaster = isSplitContainer(container) && Boolean(container.getMasterPage(viewId));
  return [{ container, request, viewId, isMaster }];
}

function preservesPage({ container, request, isMaster }: Navigation, currentIdentifier: string | undefined): boolean {
  if (!isSplitContainer(container) || !request.preservePageInSplitContainer) return false;
  return request.navigationIdentifier !== currentIdentifier && Boolean(container.getCurrentPage(isMaster));
}
