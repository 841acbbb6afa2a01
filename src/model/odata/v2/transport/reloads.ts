import type { ODataResponse } from "../../../../platform/odata/types";
import type { EntityCache } from "../../entityCache";
import { type NameSet, spellAsCached } from "../../keys";
import type ODataMetadata from "../../ODataMetadata";
import { changeSetsOf, type RequestGroup, type RequestQueue, UNNAMED } from "./queues";
import { isCountUrl, type ModelRequest, pathOf } from "./requests";

/** What the answers to one HTTP request have touched, for the bindings to compare themselves with. */
export interface Effects {
  read: NameSet;
  changed: NameSet;
  createdTypes: NameSet;
}

export function createEffects(): Effects {
  return { read: {}, changed: {}, createdTypes: {} };
}

interface ReadingBinding {
  /** When a list has last sent a read. */
  readonly _iLastLoadAt?: number;
  refresh(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void;
}

/** The bindings, and how their model drives them. */
interface BindingDriver {
  readonly aBindings: readonly ReadingBinding[];
  readonly bRefreshAfterChange?: boolean;
  /** While this is set, the reads of the bindings join the group that is about to leave. */
  bIncludeInCurrentBatch: boolean;
  checkUpdate(force?: boolean, async?: boolean, changedEntities?: NameSet): void;
  _refresh(force?: boolean, batchGroupId?: string, changedEntities?: NameSet, entityTypes?: NameSet): void;
  _isRefreshNeeded(request: ModelRequest, response: ODataResponse): boolean;
  _collectChangedEntities(group: RequestGroup, changedEntities: NameSet, entityTypes: NameSet): void;
}

/** Lets the bindings see what has arrived, and read again what a change may have touched. */
export class Reloads {
  /** The queue of the group that is about to leave. */
  leavingQueue?: RequestQueue;

  constructor(private readonly driver: BindingDriver) {}

  /** Lets the bindings that a group's changes concern put their reads behind those changes. */
  addTo(queue: RequestQueue, id: string, group: RequestGroup): void {
    const driver = this.driver;
    if (!driver.bRefreshAfterChange) return;
    const { changed, createdTypes } = createEffects();
    driver._collectChangedEntities(group, changed, createdTypes);
    driver.bIncludeInCurrentBatch = true;
    this.leavingQueue = queue;
    try {
      driver._refresh(false, id === UNNAMED ? undefined : id, changed, createdTypes);
    } finally {
      driver.bIncludeInCurrentBatch = false;
      this.leavingQueue = undefined;
    }
  }

  /** Follows the answer to a request that went on its own. */
  followSingle(request: ModelRequest, response: ODataResponse, { read, changed, createdTypes }: Effects): void {
    if (isCountUrl(request.requestUri)) return;
    this.driver.checkUpdate(false, false, read);
    if (this.driver._isRefreshNeeded(request, response)) this.driver._refresh(false, undefined, changed, createdTypes);
  }

  /** Follows a batch. Lists that read while its changes were under way may have got the old data, and read again. */
  followBatch(dequeuedAt: number | undefined, { read, changed, createdTypes }: Effects): void {
    const { aBindings, bRefreshAfterChange } = this.driver;
    this.driver.checkUpdate(false, false, read);
    if (!dequeuedAt || !bRefreshAfterChange) return;
    for (const binding of aBindings) {
      if ((binding._iLastLoadAt ?? 0) > dequeuedAt) binding.refresh(false, changed, createdTypes);
    }
  }
}

interface EntityModel {
  readonly sServiceUrl: string;
  readonly oMetadata: ODataMetadata;
  readonly oData: EntityCache;
}

/** Names the entities that a group changes, with false for those that it removes, and the types of those that it creates. */
export function collectChanges(model: EntityModel, group: RequestGroup, entities: NameSet, entityTypes: NameSet): void {
  for (const { request } of changeSetsOf(group).flat()) {
    const path = pathOf(model, request);
    if (request.method !== "POST") {
      entities[spellAsCached(model.oData, path.slice(1))] = request.method !== "DELETE";
      continue;
    }
    const typeName = model.oMetadata._getEntityTypeByPath(path)?.entityType;
    if (typeName) entityTypes[typeName] = true;
  }
}
