import { log } from "../../../../kit/log";
import type { Feed } from "../../../../platform/odata/types";
import type Context from "../../../Context";
import { memberOf } from "../../../paths";
import CountMode from "../../CountMode";
import { isFeed } from "../../entityCache";
import { covers, cutOut, endOf, findMissing, type KeyList, mergeSections, span } from "../../sectionLists";
import type { Section } from "../../sections";
import { presentOptions } from "../../urls";
import type ODataTreeBinding from "../ODataTreeBinding";
import type { ErrorInfo } from "../transport/requests";
import { writeChildrenFilter } from "./hierarchy";
import { LEVEL_MARKER, type NodeId, type NodeRequestParameters, requestKeyOf, slotOf } from "./nodes";
import { startRead } from "./pendingReads";

export interface SectionRequest extends Section {
  id: NodeId;
  threshold: number;
  /** The query options, to which the paging is added. */
  options: string[];
  parameters?: NodeRequestParameters;
  /** What was recorded as requested, to be given back if the request fails. */
  section?: Section;
}

/** Returns the children in a window, undefined where not loaded, and requests what is missing in and around it. */
export function getChildContexts(
  binding: ODataTreeBinding,
  id: NodeId,
  asked: Section,
  threshold: number,
  parameters?: NodeRequestParameters,
): (Context | undefined)[] {
  const slot = slotOf(id);
  binding._mLoadedSections[slot] ??= [];
  const { startIndex } = asked;
  const window = span(startIndex, Math.max(startIndex, Math.min(endOf(asked), finalLengthOf(binding, slot))));
  const keys = keysOf(binding, slot);

  const contexts = Array.from({ length: keys ? window.length : 0 }, (_, offset) => {
    const key = keys?.[startIndex + offset];
    return key ? binding.oModel.getContext(`/${key}`) : undefined;
  });
  if (binding.oModel.getServiceMetadata()) {
    requestSections(binding, id, findSectionsToLoad(binding, slot, window, threshold), parameters);
  }
  return contexts;
}

function finalLengthOf(binding: ODataTreeBinding, slot: string): number {
  return (binding.oFinalLengths[slot] ? binding.oLengths[slot] : undefined) ?? Infinity;
}

function keysOf(binding: ODataTreeBinding, slot: string): KeyList | undefined {
  const keys = binding.oKeys[slot];
  return Array.isArray(keys) ? keys : undefined;
}

/** Finds what to request for a window. A partly missing range is extended by a page, so that it is worth a request. */
function findSectionsToLoad(binding: ODataTreeBinding, slot: string, window: Section, threshold: number): Section[] {
  const keys = keysOf(binding, slot);
  const requested = binding._mLoadedSections[slot] ?? [];
  const reach = threshold + binding._iPageSize;
  const surroundings = span(Math.max(window.startIndex - reach, 0), endOf(window) + threshold);
  if (!keys) {
    const first = { startIndex: window.startIndex, length: 1 };
    return requested.some((section) => covers(section, first)) || surroundings.length === 0 ? [] : [surroundings];
  }

  const missing = findMissing(surroundings, keys, requested);
  if (missing.length === 0 || covers(missing[0], surroundings)) return missing;
  const extend = (sections: Section[], range: Section) =>
    findMissing(range, keys, requested).reduce(mergeSections, sections);
  const start = missing[0].startIndex;
  const extended = extend(missing, span(Math.max(start - reach, 0), start));
  return extend(extended, { startIndex: endOf(extended[extended.length - 1]), length: reach });
}

function requestSections(
  binding: ODataTreeBinding,
  id: NodeId,
  sections: Section[],
  parameters?: NodeRequestParameters,
): void {
  const slot = slotOf(id);
  for (const section of sections) {
    const options = presentOptions([
      binding.bHasTreeAnnotations && writeChildrenFilter(binding, id),
      binding.sCustomParams,
    ]);
    binding._mLoadedSections[slot] = binding._mergeSections(binding._mLoadedSections[slot] ?? [], { ...section });
    binding._loadSubNodes(id, section.startIndex, section.length, 0, options, parameters, section);
  }
}

export function loadSection(binding: ODataTreeBinding, request: SectionRequest): void {
  const { id, startIndex, length, threshold, options } = request;
  const slot = slotOf(id);
  const counts = !binding.oFinalLengths[slot] && binding.sCountMode === CountMode.Inline;
  if (startIndex || length) options.push(`$skip=${startIndex}&$top=${length + threshold}`);
  if (counts) options.push("$inlinecount=allpages");

  const path = pathOf(binding, id);
  // Children that came expanded are complete, and a threshold that reaches beyond them must not cause a request.
  const isBeyondEnd = !binding.bHasTreeAnnotations && startIndex >= finalLengthOf(binding, slot);
  if (!path || isBeyondEnd) return;

  const requestKey = requestKeyOf(id, startIndex, binding._iPageSize, threshold);
  startRead(binding, requestKey, path, {
    urlParameters: options,
    sorters: binding.aSorters,
    success(data) {
      if (isFeed(data)) takeFeed(binding, request, data, counts);
      else takeEntity(binding, request, data);
      delete binding.mRequestHandles[requestKey];
      binding.bNeedsUpdate = true;
      binding.fireDataReceived();
    },
    error(error) {
      if (isAbort(error)) return;
      delete binding.mRequestHandles[requestKey];
      binding.fireDataReceived();
      if (request.section) giveBack(binding, slot, request.section);
    },
  });
}

/** Marks a section as not requested, so that the next query asks for it again. */
function giveBack(binding: ODataTreeBinding, slot: string, section: Section): void {
  const requested = binding._mLoadedSections[slot];
  if (requested) binding._mLoadedSections[slot] = cutOut(requested, section);
}

/** Returns the path at which the children of a node are read. */
function pathOf(binding: ODataTreeBinding, id: NodeId): string | undefined {
  if (id === undefined) return undefined;
  return binding.bHasTreeAnnotations ? binding._resolvePath() : String(id);
}

function isAbort({ statusCode, statusText }: ErrorInfo): boolean {
  return statusCode === 0 && statusText === "abort";
}

function takeFeed(
  binding: ODataTreeBinding,
  request: SectionRequest,
  { results, __count, __next }: Feed,
  counts: boolean,
): void {
  const { id, startIndex, parameters } = request;
  const slot = slotOf(id);
  if (counts && __count !== undefined) setFinalLength(binding, slot, parseInt(__count, 10));
  else if (results.length === 0) binding.oFinalLengths[slot] = true;
  else findLength(binding, request, results.length, !!__next);
  if (results.length === 0) return;
  // A service with pages of its own has answered only the beginning of the section.
  if (__next) giveBack(binding, slot, span(startIndex + results.length, endOf(request)));

  const keys = (binding.oKeys[slot] = keysOf(binding, slot) ?? []);
  for (const [offset, entry] of results.entries()) {
    const key = (keys[startIndex + offset] = binding.oModel._getKey(entry));
    if (!binding.bHasTreeAnnotations) binding._processODataObject(entry, `/${key}`, parameters?.navPath);
  }
}

/** Finds the number of children without an inline count: from a short first page, or else by a request of its own. */
function findLength(
  binding: ODataTreeBinding,
  { id, startIndex, length }: SectionRequest,
  received: number,
  isCut: boolean,
): void {
  const slot = slotOf(id);
  if (binding.bHasTreeAnnotations) {
    if (keysOf(binding, slot)) return;
    binding.oLengths[slot] = Math.max(binding.oLengths[slot] ?? 0, startIndex + received);
    if (received < length && !isCut) binding.oFinalLengths[slot] = true;
  }
  if (!binding.oFinalLengths[slot] && binding.oModel.isCountSupported()) binding._getCountForNodeId(id);
}

function takeEntity(binding: ODataTreeBinding, { id, parameters }: SectionRequest, entity: unknown): void {
  const key = binding.oModel._getKey(entity);
  if (!key) return;
  binding.oKeys[slotOf(LEVEL_MARKER)] = key;
  if (!binding.bHasTreeAnnotations) binding._processODataObject(entity, String(id), parameters?.navPath);
}

function setFinalLength(
  maps: Pick<ODataTreeBinding, "oLengths" | "oFinalLengths">,
  slot: string,
  length: number,
): void {
  maps.oLengths[slot] = length;
  maps.oFinalLengths[slot] = true;
}

export function loadCount(binding: ODataTreeBinding, id: NodeId): void {
  const path = pathOf(binding, id);
  if (!path) return;
  // A reset replaces the maps, so a count that comes after one goes into the old maps.
  const { oLengths, oFinalLengths } = binding;
  binding.oModel.read(`${path}/$count`, {
    urlParameters: binding.bHasTreeAnnotations ? [writeChildrenFilter(binding, id)] : [],
    sorters: binding.aSorters,
    success: (count) => setFinalLength({ oLengths, oFinalLengths }, slotOf(id), parseInt(String(count), 10)),
    error(error) {
      if (!isAbort(error)) log.warning(`Request for $count failed: ${error.message}`);
    },
  });
}

/** Records what the service delivered expanded along a navigation path, so that those nodes need no request. */
export function recordExpanded(binding: ODataTreeBinding, entity: unknown, path: string, navPath = ""): void {
  const [navigation, ...deeper] = navPath.split("/");
  const rest = deeper.join("/");
  const cached = binding.oModel._getObject(path);
  if (!cached || typeof cached !== "object") return;

  const keys: string[] | undefined = Array.isArray(cached) ? cached : undefined;
  if (keys) binding.oKeys[path] = keys;
  setFinalLength(binding, path, keys?.length ?? 1);
  if (!navigation || !memberOf(entity, navigation)) return;

  if (!keys) return binding._processODataObject(entity, `${path}/${navigation}`, rest);
  for (const key of keys) binding._processODataObject(binding.oModel.getData(`/${key}`), `/${key}/${navigation}`, rest);
}
