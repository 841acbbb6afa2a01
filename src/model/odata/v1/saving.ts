import { deepCopy, equal } from "../../../kit/objects";
import { isError } from "../../../platform/odata/handlers";
import { getHeader } from "../../../platform/odata/headers";
import type { Entry, ODataResponse, PartResult, RequestHandle } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { removeReferences } from "../entityCache";
import { keyOf } from "../keys";
import { withoutQuery } from "../urls";
import type { Callbacks } from "./arguments";
import { adoptServiceKey } from "./createdEntries";
import { type Edit, valuesOf } from "./edits";
import type ODataModel from "./ODataModel";
import { type ModelRequest, outcomesOf, setOf } from "./requests";

/** A request of `submitChanges`, and what its answer means for the model. */
interface Change {
  request: ModelRequest;
  accept(response: ODataResponse): void;
  reject?(): void;
}

/** Sends the created entries and the edits: as one change set if the model uses batches, else side by side. */
export function submitChanges(model: ODataModel, callbacks: Callbacks, eTag?: string): RequestHandle | undefined {
  const changes = [
    ...Object.entries(model.oRequestQueue).map(([key, queued]) => takeCreation(model, key, queued)),
    ...model._oEdits
      .list()
      .filter(([, edit]) => !edit.isOfCreatedEntry)
      .map(([key, edit]) => prepareUpdate(model, key, edit, eTag)),
  ];
  if (changes.length === 0) return undefined;

  const results: PartResult[] = [];
  function settle(change: Change, result: PartResult): void {
    if (isError(result)) change.reject?.();
    else change.accept(result);
    results.push(result);
    model.checkUpdate(false, results.length < changes.length);
    if (results.length < changes.length) return;

    const failure = results.find(isError);
    if (failure) callbacks.error?.(failure);
    else if (!isError(result)) callbacks.success?.(result.data, result);
  }
  return (model.bUseBatch ? sendTogether : sendSingly)(model, changes, settle);
}

type Settle = (change: Change, result: PartResult) => void;

function sendTogether(model: ODataModel, changes: Change[], settle: Settle): RequestHandle {
  const batch = model._createBatchRequest([{ __changeRequests: changes.map(({ request }) => request) }], true);
  return model._submitRequest(
    batch,
    true,
    (data) => outcomesOf(batch, data).forEach(({ result }, index) => settle(changes[index], result)),
    (error) => changes.forEach((change) => settle(change, error)),
  );
}

function sendSingly(model: ODataModel, changes: Change[], settle: Settle): RequestHandle {
  const handles = changes.map((change) =>
    model._submitRequest(
      change.request,
      false,
      (_, response) => settle(change, response),
      (error) => settle(change, error),
    ),
  );
  return { abort: () => handles.forEach((handle) => handle.abort()) };
}

/** The request leaves the queue, so that it is not sent twice, and returns to it when it fails. */
function takeCreation(model: ODataModel, temporaryKey: string, queued: ModelRequest): Change {
  delete model.oRequestQueue[temporaryKey];
  const entry = isEntry(queued.data) ? queued.data : {};
  const sent = toPayload(entry);
  const path = withoutQuery(queued.requestUri.slice(model.sServiceUrl.length));

  return {
    request: { ...createRequest(model, "POST", path, sent), entityTypes: queued.entityTypes },
    accept({ data }) {
      const key = keyOf(data);
      model._importData(data);
      adoptServiceKey(model, temporaryKey, key);
      const laterEdits = Object.entries(toPayload(entry)).filter(([name, value]) => !equal(value, sent[name]));
      if (key) for (const [name, value] of laterEdits) model._oEdits.set(key, [name], value);
    },
    reject() {
      if (model._getEntry(temporaryKey)) model.oRequestQueue[temporaryKey] = queued;
    },
  };
}

function prepareUpdate(model: ODataModel, key: string, edit: Edit, givenETag?: string): Change {
  const values = valuesOf(edit);
  const type = model._getEntry(key)?.__metadata?.type;
  const data = { ...(type && { __metadata: { type } }), ...values };
  return {
    request: { ...createRequest(model, "MERGE", `/${key}`, data, givenETag ?? edit.eTag), keys: setOf(key) },
    accept: ({ headers }) => model._oEdits.confirm(key, values, getHeader(headers, "ETag")),
  };
}

function createRequest(model: ODataModel, method: string, path: string, data: Entry, eTag?: string): ModelRequest {
  return model._createRequest(model._createRequestUrl(path, null, null, model.bUseBatch), method, true, data, eTag);
}

function toPayload({ _bCreate, ...members }: Entry): Entry {
  return removeReferences(deepCopy(members));
}
