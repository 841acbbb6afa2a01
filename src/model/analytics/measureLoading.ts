import type { Entry } from "../../platform/odata/types";
import type Context from "../Context";
import type { NameSet } from "../odata/keys";
import type AnalyticalBinding from "./AnalyticalBinding";
import type { MeasureDetails } from "./columns";
import { toGroupId } from "./groupIds";
import { queryMeasures } from "./queries";
import { RequestType, send } from "./requests";

// An entry in several currencies has no revenue, but it may well have a quantity. Only the service can aggregate that,
// so it is asked again, for the entries that a consumer reads.

/** What a multi-unit entry still lacks. */
interface Lack {
  key: string;
  /** The entry's values of the dimensions of its level. */
  values: unknown[];
  /** The measures that have the same unit in all rows of the entry. */
  measures: MeasureDetails[];
  /** The last request that asked for them. */
  requestId?: string;
}

/** Keeps the URL, which names each entry, short enough for any server. */
const ENTRIES_PER_REQUEST = 20;

const lacks = new WeakMap<Context, Lack>();

/** Notes the measures that `loadMissingMeasures` is to read for an entry. */
export function noteMissingMeasures(binding: AnalyticalBinding, lack: Lack): void {
  if (binding.bReloadSingleUnitMeasures && lack.measures.length > 0) lacks.set(contextOf(binding, lack), lack);
}

/** Requests the measures that these entries lack, unless they are on their way. */
export function loadMissingMeasures(binding: AnalyticalBinding, contexts: readonly (Context | undefined)[]): void {
  const isPending = ({ requestId }: Lack) => !!requestId && !!binding.oPendingRequests[requestId];
  let left = [...new Set(contexts)]
    .flatMap((context) => (context && lacks.get(context)) ?? [])
    .filter((lack) => !isPending(lack));

  const requestIds: string[] = [];
  while (left.length > 0) {
    const selection = selectionOf(left[0]);
    const alike = left.filter((lack) => selectionOf(lack) === selection).slice(0, ENTRIES_PER_REQUEST);
    requestIds.push(request(binding, alike));
    left = left.filter((lack) => !alike.includes(lack));
  }
  binding._considerRequestGrouping(requestIds);
}

/** Entries can share a request if they select the same dimensions and measures. */
function selectionOf({ values, measures }: Lack): string {
  return [values.length, ...measures.map(({ name }) => name)].join();
}

/** Returns the id of the request. */
function request(binding: AnalyticalBinding, asked: Lack[]): string {
  const [{ key, values, measures }] = asked;
  const id = binding._getRequestId(RequestType.reloadMeasuresQuery, { groupId: key });
  const dimensions = binding.aMaxAggregationLevel.slice(0, values.length);
  const members = asked.map((lack) => lack.values);
  for (const lack of asked) lack.requestId = id;

  send(binding, id, [queryMeasures(binding, measures, members)], ([{ rows, count }], changed) => {
    const rowsById = new Map(rows.map((row) => [toGroupId(dimensions.map((name) => row[name])), row]));
    const answered = asked.filter((lack) => rowsById.has(toGroupId(lack.values)));
    // What a service with small pages has left out is asked for again when it is next read.
    const isCut = answered.length > 0 && rows.length < (count ?? 0);
    for (const lack of isCut ? answered : asked) fillIn(binding, lack, rowsById.get(toGroupId(lack.values)), changed);
  });
  return id;
}

/** Copies the missing measures from a row into the entry. Without a row they stay null, and are not asked for again. */
function fillIn(binding: AnalyticalBinding, lack: Lack, row: Entry | undefined, changed: NameSet): void {
  lacks.delete(contextOf(binding, lack));
  const entry = binding.oModel._getEntry(lack.key);
  if (!entry || !row) return;
  for (const { name } of lack.measures) entry[name] = row[name];
  changed[lack.key] = true;
}

function contextOf(binding: AnalyticalBinding, { key }: Lack): Context {
  return binding.oModel.getContext(`/${key}`);
}
