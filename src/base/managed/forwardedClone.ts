import type ManagedObject from "../ManagedObject";
import type { CloneOptions, LocalIds } from "../ManagedObject";

type Children = ManagedObject | ManagedObject[] | null | undefined;

/**
 * Completes a clone with the children of aggregations that the source keeps in an inner control, where the object model
 * does not look. The arguments after `names` are those of `clone`.
 */
export function cloneForwardedChildren<Source extends ManagedObject>(
  source: Source,
  clone: Source,
  names: string[],
  localIds?: LocalIds,
  options?: CloneOptions,
): Source {
  const children = Object.fromEntries(names.map((name) => [name, source.getAggregation<Children>(name)]));
  return cloneChildrenInto(source, clone, children, localIds, options);
}

/**
 * Completes a clone with copies of the given children, by aggregation name. For those that `getAggregation` does not
 * return.
 */
export function cloneChildrenInto<Source extends ManagedObject>(
  source: Source,
  clone: Source,
  children: Record<string, Children>,
  localIds?: LocalIds,
  { cloneChildren, cloneBindings }: CloneOptions = { cloneChildren: true, cloneBindings: true },
): Source {
  if (!cloneChildren) return clone;
  const suffix = clone.getId().slice(`${source.getId()}-`.length);
  const copy = (child: ManagedObject) => child.clone(suffix, localIds);

  for (const [name, content] of Object.entries(children)) {
    if (!content || (cloneBindings && source.isBound(name))) continue;
    if (Array.isArray(content)) for (const child of content) clone.addAggregation(name, copy(child));
    else clone.setAggregation(name, copy(content));
  }
  return clone;
}
