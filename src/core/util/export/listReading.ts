import { isA } from "../../../base/classes";
import type { Slices } from "../../../kit/slices";
import type Context from "../../../model/Context";
import type ListBinding from "../../../model/ListBinding";
import type Model from "../../../model/Model";
import type { Sorters } from "../../../model/Sorter";
import { sortInSlices } from "./slicedSorting";

const PAGE_SIZE = 1000;

/** Waits until an OData model has its metadata, without which it can read nothing. */
async function modelIsReady(model: Model): Promise<void> {
  if (!isA(model, "qel.ui.model.odata.ODataModel") && !isA(model, "qel.ui.model.odata.v2.ODataModel")) return;

  const { oMetadata: metadata } = model;
  if (!metadata.isLoaded() && !metadata.isFailed()) {
    await new Promise((resolve) => metadata.attachEventOnce("loaded", resolve).attachEventOnce("failed", resolve));
  }
  if (!metadata.isLoaded()) throw new Error("The metadata of the service could not be loaded");
}

/** Reads up to `length` entries from `start` on. A service that limits its answers is asked until all are there. */
async function readWindow(binding: ListBinding, start: number, length: number): Promise<Context[]> {
  let available = -1;
  for (;;) {
    const answer = new Promise((resolve) =>
      binding.attachEventOnce("dataReceived", (event) => resolve(event.getParameter("data"))),
    );
    const contexts = binding.getContexts(start, length);
    // For an empty list a binding may only pretend to load, and the end of that looks like a failure.
    const reachesEnd = binding.isLengthFinal() && start + contexts.length >= binding.getLength();
    if (reachesEnd || !contexts.dataRequested) return contexts;
    if (contexts.length === available || !(await answer)) {
      throw new Error(`The rows of ${binding.getPath()} could not be loaded`);
    }
    available = contexts.length;
  }
}

export interface ReadList {
  contexts: Context[];
  /** What stood at these places of an in-memory list when it was filtered and sorted. They may have moved since. */
  entries?: unknown[];
}

/**
 * Reads the entries of a new list binding, beyond the model's size limit too. Rejects when any of them cannot be
 * loaded.
 */
export async function readList(
  model: Model,
  bind: (sorters?: Sorters) => ListBinding,
  sorters?: Sorters,
  start = 0,
  length = Infinity,
  slices?: Slices,
): Promise<ReadList> {
  await modelIsReady(model);
  // An in-memory list sorts at once when it is bound, which takes long for a long one.
  const sortsHere = slices && isA(model, "qel.ui.model.ClientModel");
  const binding = bind(sortsHere ? null : sorters);
  const inMemory = isA(binding, "qel.ui.model.ClientListBinding") ? binding : undefined;
  if (sortsHere && inMemory) await sortInSlices(inMemory, sorters, slices);
  else if (sortsHere) binding.sort(sorters);
  const entries = inMemory?.aIndices.slice(start).map((index) => Reflect.get(inMemory.oList, index));
  // An in-memory one has read its list already.
  if (!inMemory) binding.initialize();
  const contexts: Context[] = [];
  try {
    while (contexts.length < length) {
      const page = await readWindow(binding, start + contexts.length, Math.min(PAGE_SIZE, length - contexts.length));
      if (page.length === 0) break;
      contexts.push(...page);
      if (slices?.isOver()) await slices.next();
    }
    return { contexts, entries };
  } finally {
    binding.destroy();
  }
}
