import type Element from "../core/Element";
import { $, createEvent, type DomEvent } from "../platform/dom";
import { focus, owningControl } from "./dom";
import type { ControlEvent } from "./events";
import { KeyCodes } from "./keyCodes";

export interface FastNavigationSettings {
  /** Leaves the focus where it is, and keeps later handlers from moving it. */
  skip?: boolean;
  /** The node within which the focus cycles; the document by default. */
  scope?: HTMLElement | null;
  /** Where the search starts; the event's target by default. */
  target?: HTMLElement | null;
}

/** What `onBeforeFastNavigationFocus` receives. A control that moves the focus itself prevents it. */
export interface FastNavigationEvent extends ControlEvent {
  source: HTMLElement;
  forward: boolean;
}

const GROUP = "[data-qel-ui-fastnavgroup=true]";
const CUSTOM_GROUP = "[data-qel-ui-customfastnavgroup=true]";
const SEEN = "fastNavigation";

/** Returns the group that a node belongs to. An enclosing custom group wins over the groups inside it. */
function groupOf(node: HTMLElement): HTMLElement | null {
  return $(node).parents(CUSTOM_GROUP).get(-1) ?? node.closest(`${GROUP}, ${CUSTOM_GROUP}`);
}

/** Returns the tab stops of `scope` in the order in which one meets them from `start`, going round at the end. */
function tabStopsFrom(start: HTMLElement, scope: HTMLElement, forward: boolean): HTMLElement[] {
  const stops = $(scope).find(":qelTabbable").toArray();
  const follows = (stop: HTMLElement) => start.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING;
  const round = [...stops.filter(follows), ...stops.filter((stop) => !follows(stop))];
  return forward ? round : round.reverse();
}

/** Returns the first tab stop of the neighbouring group. The stops between two groups count as a group too. */
function findDestination(start: HTMLElement, scope: HTMLElement, forward: boolean): HTMLElement | undefined {
  const stops = tabStopsFrom(start, scope, forward);
  const ownGroup = groupOf(start);
  let index = stops.findIndex((stop) => groupOf(stop) !== ownGroup);
  if (index < 0) return undefined;
  while (!forward && continuesBackwards(stops[index], stops.at(index + 1))) index++;
  return stops[index];
}

function continuesBackwards(stop: HTMLElement, next: HTMLElement | undefined): boolean {
  const precedes = next && stop.compareDocumentPosition(next) & Node.DOCUMENT_POSITION_PRECEDING;
  return !!precedes && groupOf(next) === groupOf(stop);
}

/** Returns the controls with the hook, from `node` up to the root of its custom group. */
function hookedControls(node: HTMLElement): Element[] {
  const group = node.closest(CUSTOM_GROUP);
  const nodes = [node, ...$(node).parents()].filter((each) => group?.contains(each));
  const controls = new Set(nodes.flatMap((each) => owningControl(each) ?? []));
  return [...controls].filter((control) => "onBeforeFastNavigationFocus" in control);
}

/** Offers the move to the custom group around `node`, and says whether that took it. */
function offerToCustomGroup(node: HTMLElement, source: HTMLElement, forward: boolean): boolean {
  return hookedControls(node).some((srcControl) => {
    const event = createEvent("BeforeFastNavigationFocus", { target: node, srcControl, source, forward });
    srcControl._handleEvent(event);
    return event.isDefaultPrevented();
  });
}

/**
 * Returns whether the key belongs to a custom group without the hook, which may then ask for a move with an event of
 * its own.
 */
function isLeftToCustomGroup({ originalEvent, target }: DomEvent): boolean {
  return !!originalEvent && !!target.closest?.(CUSTOM_GROUP) && hookedControls(target).length === 0;
}

function isFastNavigationKey(event: DomEvent): boolean {
  const isF6 = event.type === "keydown" && (event.keyCode || event.which) === KeyCodes.F6;
  return isF6 && !event.ctrlKey && !event.altKey && !event.metaKey;
}

/** Moves the focus to the next group of the page on F6, and with Shift to the previous one. Ignores other keys. */
export function handleF6GroupNavigation(event: DomEvent, settings: FastNavigationSettings = {}): void {
  if (!isFastNavigationKey(event) || event.isMarked(SEEN)) return;
  event.setMark(SEEN);
  if (settings.skip || isLeftToCustomGroup(event)) return;

  const source = settings.target ?? event.target;
  const forward = !event.shiftKey;
  if (!offerToCustomGroup(source, source, forward)) {
    const destination = findDestination(source, settings.scope ?? document.documentElement, forward);
    if (!destination) return;
    if (!offerToCustomGroup(destination, source, forward)) focus(destination);
  }
  event.preventDefault();
}

export function installFastNavigation(): void {
  $(document).on("keydown", (event) => {
    if (!event.isDefaultPrevented() && event.target instanceof HTMLElement) handleF6GroupNavigation(event);
  });
}
