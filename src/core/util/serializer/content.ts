import { isGivenByApplication } from "../../../base/managed/children";
import { callMethod } from "../../../base/managed/members";
import type ManagedObject from "../../../base/ManagedObject";
import type { AggregationInfo } from "../../../base/ManagedObjectMetadata";

/** Returns what a definition would list in an aggregation: the template of its binding, or else its present entries. */
export function getWrittenContent(owner: ManagedObject, { name, _sGetter }: AggregationInfo): unknown[] {
  return [owner.getBindingInfo(name)?.template ?? callMethod(owner, _sGetter) ?? []]
    .flat()
    .filter(isGivenByApplication);
}
