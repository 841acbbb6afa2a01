/*
 * Translates the feed attributes of a metadata property into a path below an Atom entry, and reads
 * or writes text there. `mappingOf` yields the path, and `readMapped` and `writeMapped` both walk
 * it from the entry, one child per step, so a value is found where it was written.
 */
import type { Property } from "./serviceMetadata";
import { appendElement, childOf, Namespace } from "./xml";

/** Where in an Atom entry a service puts a property, apart from the entry's content or instead of it. */
export interface FeedMapping {
  /**
   * Applies to every element of the path and to the attribute.
   */
  namespace: string;
  elements: string[];
  attribute?: string;
}

const SYNDICATION_PATHS = new Map(
  Object.entries({
    SyndicationAuthorEmail: "author/email",
    SyndicationAuthorName: "author/name",
    SyndicationAuthorUri: "author/uri",
    SyndicationContributorEmail: "contributor/email",
    SyndicationContributorName: "contributor/name",
    SyndicationContributorUri: "contributor/uri",
    SyndicationPublished: "published",
    SyndicationRights: "rights",
    SyndicationSummary: "summary",
    SyndicationTitle: "title",
    SyndicationUpdated: "updated",
  }),
);

/** Finds where a property is mapped to; undefined if it also travels in the content, since that copy counts. */
export function mappingOf(property: Property | undefined): FeedMapping | undefined {
  // The flag is the attribute's text, so a missing one counts as kept in the content.
  if (!property?.fC_TargetPath || property.fC_KeepInContent !== "false") return undefined;
  const syndicationPath = SYNDICATION_PATHS.get(property.fC_TargetPath);
  if (syndicationPath) return { namespace: Namespace.atom, elements: syndicationPath.split("/") };

  const [path, attribute] = property.fC_TargetPath.split("/@");
  return property.fC_NsUri ? { namespace: property.fC_NsUri, elements: path.split("/"), attribute } : undefined;
}

export function readMapped(entry: Element, { namespace, elements, attribute }: FeedMapping): string | undefined {
  const element = elements.reduce<Element | undefined>((parent, name) => childOf(parent, namespace, name), entry);
  // A missing element or attribute gives undefined, an empty one an empty text.
  return (attribute ? element?.getAttributeNS(namespace, attribute) : element?.textContent) ?? undefined;
}

export function writeMapped(entry: Element, { namespace, elements, attribute }: FeedMapping, text: string): void {
  // Existing elements are reused, so "author/name" and "author/email" end up in one author.
  const element = elements.reduce(
    (parent, name) => childOf(parent, namespace, name) ?? appendElement(parent, namespace, name),
    entry,
  );
  if (attribute) element.setAttributeNS(namespace, attribute, text);
  else element.textContent = text;
}
