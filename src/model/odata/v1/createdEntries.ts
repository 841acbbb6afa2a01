import { assert } from "../../../kit/assert";
import type { Entry } from "../../../platform/odata/types";
import type Context from "../../Context";
import { memberOf } from "../../paths";
import { createMembers, createTemporaryKey, pickProperties } from "../newEntries";
import type ODataModel from "./ODataModel";
import { setOf } from "./requests";

/** Whether the data is an entry that the service does not know yet. */
export function isCreated(data: unknown): boolean {
  return memberOf(data, "_bCreate") === true;
}

export function createEntry(model: ODataModel, path: string, properties?: string[] | Entry): Context | undefined {
  const type = model.oMetadata._getEntityTypeByPath(path);
  assert(type, `No Metadata for collection ${path} found`);
  if (!type) return undefined;

  const declared = model.oMetadata._getProperties(type);
  const entry = Array.isArray(properties)
    ? createMembers(model, pickProperties(declared, [...properties]))
    : (properties ?? createMembers(model, declared));
  entry._bCreate = true;
  entry.__metadata = { type: type.entityType };

  const key = createTemporaryKey(path.slice(1));
  const request = model._createRequest(model._createRequestUrl(path), "POST", true, entry);
  request.entityTypes = setOf(type.entityType);
  model.oData[key] = entry;
  model.oRequestQueue[key] = request;
  return model.getContext(`/${key}`);
}

/** Drops the temporary entry of a creation that was saved, and leads its context to the service's. */
export function adoptServiceKey(model: ODataModel, temporaryKey: string, key: string | undefined): void {
  const context = model.mContexts[`/${temporaryKey}`];
  model._dropEntry(temporaryKey);
  if (context && key) model._redirectContext(context, key);
}
