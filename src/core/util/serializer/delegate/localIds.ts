import type ManagedObject from "../../../../base/ManagedObject";
import { isObject } from "../../../../kit/objects";
import { getWrittenContent } from "../content";

/** Returns the id under which a control is written, also where an association names it; undefined writes no id. */
export type ControlIdCallback = (control: ManagedObject) => string | undefined;

/** The ids of one tree as a definition has them: local to the view, and generated ones only where they are needed. */
export class LocalIds {
  private readonly viewPrefix: string;
  private readonly objects = new Map<string, ManagedObject>();
  private readonly living: ReadonlySet<string>;
  private readonly associated = new Set<string>();

  constructor(
    root: ManagedObject,
    private readonly chooseId?: ControlIdCallback,
  ) {
    this.viewPrefix = `${root.getId()}--`;
    this.living = new Set(root.findAggregatedObjects(true).map((object) => object.getId()));
    this.collect(root);
  }

  /**
   * Tells whether a reader of the definition could not resolve the id: the definition does not have the object, such as a
   * binding's row, or the id was generated outside it.
   */
  isLeftOut(id: string): boolean {
    return !this.objects.has(id) && (this.living.has(id) || this.toLocal(id).startsWith("__"));
  }

  of(object: ManagedObject): string | undefined {
    if (this.chooseId) return this.chooseId(object);
    const id = this.toLocal(object.getId());
    return id.startsWith("__") && !this.associated.has(object.getId()) ? undefined : id;
  }

  /** Returns the id under which an association's target is written. */
  ofTarget(id: string): string {
    const target = this.objects.get(id);
    return (target && this.of(target)) || this.toLocal(id);
  }

  private toLocal(id: string): string {
    return id.startsWith(this.viewPrefix) ? id.slice(this.viewPrefix.length) : id;
  }

  private collect(object: ManagedObject): void {
    this.objects.set(object.getId(), object);
    for (const id of Object.values(object.mAssociations).flat()) if (id) this.associated.add(id);
    for (const aggregation of Object.values(object.getMetadata().getAllAggregations())) {
      for (const child of getWrittenContent(object, aggregation)) if (isChild(child)) this.collect(child);
    }
  }
}

/**
 * Tells whether an entry is a managed object. Checks a member, since it may belong to the framework of another window.
 */
function isChild(entry: unknown): entry is ManagedObject {
  return isObject(entry) && "mAssociations" in entry;
}
