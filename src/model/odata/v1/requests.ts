import { isChangeSet, resultAt } from "../../../platform/odata/batch";
import { isError } from "../../../platform/odata/handlers";
import type { HeaderMap } from "../../../platform/odata/headers";
import type {
  BatchRequestData,
  BatchResponseData,
  ChangeSet,
  ODataError,
  ODataRequest,
  PartResult,
} from "../../../platform/odata/types";
import { memberOf } from "../../paths";
import type { NameSet } from "../keys";
import type { Edit } from "./edits";

export interface ModelRequest extends ODataRequest {
  method: string;
  headers: HeaderMap;
  /** The cached entries that a change concerns. Like the next members, it is not sent. */
  keys?: NameSet;
  /** The entity type that a POST creates. */
  entityTypes?: NameSet;
  /** For a request of `submitChanges`: the entry, and those of its edits that the request carries. */
  saves?: { key: string; edits: readonly Edit[] };
}

/** A read, or a change set. */
export type BatchPart = ModelRequest | ChangeSet<ModelRequest>;

/** What became of one request. */
export interface Outcome {
  request: ModelRequest;
  result: PartResult;
}

export function setOf(name: string | undefined): NameSet {
  return name ? { [name]: true } : {};
}

/** Pairs each request of a batch with its answer. The requests of a failed change set share its error. */
export function outcomesOf(batch: ModelRequest, data: unknown): Outcome[] {
  const { __batchRequests: parts } = batch.data as BatchRequestData<ModelRequest>;
  const answers = answersOf(data);
  return parts.flatMap((part, index) =>
    (isChangeSet(part) ? part.__changeRequests : [part]).map((request, position) => ({
      request,
      result: resultAt(answers, index, position, request),
    })),
  );
}

export function errorsOf(data: unknown): ODataError[] {
  return answersOf(data)
    .flatMap((answer) => ("__changeResponses" in answer ? answer.__changeResponses : answer))
    .filter(isError);
}

function answersOf(data: unknown): BatchResponseData["__batchResponses"] {
  const answers = memberOf(data, "__batchResponses");
  return Array.isArray(answers) ? answers : [];
}
