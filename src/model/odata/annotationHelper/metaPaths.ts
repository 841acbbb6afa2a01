import type { AssociationSetEnd, EntityType, Property } from "../../../platform/odata/serviceMetadata";
import type Model from "../../Model";
import { memberOf } from "../../paths";
import type ODataMetaModel from "../ODataMetaModel";

/** Where in a meta model an annotation value stands: a context, or what XML templating hands to a formatter. */
export interface AnnotationContext {
  getModel(): Model;
  getPath(): string | undefined;
  getSetting?(name: string): unknown;
}

/** What was passed on the way along the path of an annotation. */
export interface Navigation {
  /** The association set end of the last navigation property. */
  associationSetEnd?: AssociationSetEnd | null;
  navigationAfterMultiple: boolean;
  /** Whether the last navigation property leads to many. */
  isMultiple: boolean;
  navigationProperties: string[];
  /** Missing when a segment names nothing. */
  resolvedPath?: string;
}

const ENTITY_TYPE_PATH = /^\/dataServices\/schema\/\d+\/entityType\/\d+(?=\/|$)/;

export function metaModelOf(context: Pick<AnnotationContext, "getModel">): ODataMetaModel {
  return context.getModel() as ODataMetaModel;
}

/** Returns the path of the entity type that holds the annotation. */
function entityTypePathOf(context: AnnotationContext): string | undefined {
  return ENTITY_TYPE_PATH.exec(context.getPath() ?? "")?.[0];
}

function typeAt(model: ODataMetaModel, path: string): EntityType | undefined {
  return model.getProperty(path) as EntityType | undefined;
}

/**
 * Returns the property at a path from the annotated entity type. Complex types are followed, navigation properties are
 * not.
 */
export function findProperty(context: AnnotationContext, path: string): Property | undefined {
  const typePath = entityTypePathOf(context);
  if (!typePath) return undefined;
  const model = metaModelOf(context);
  const segments = path.split("/");
  const property = model.getODataProperty(typeAt(model, typePath), segments);
  return property && segments.length === 0 ? property : undefined;
}

export function pathIn(rawValue: unknown): unknown {
  return memberOf(rawValue, "AnnotationPath") ?? memberOf(rawValue, "Path");
}

/** Follows the path in an annotation value; undefined if it has none, or stands outside an entity type. */
export function followPath(context: AnnotationContext, rawValue: unknown): Navigation | undefined {
  const path = pathIn(rawValue);
  const start = entityTypePathOf(context);
  if (typeof path !== "string" || !start) return undefined;

  const navigation: Navigation = { navigationAfterMultiple: false, isMultiple: false, navigationProperties: [] };
  const segments = path ? path.split("/") : [];
  let current: string | undefined = start;
  while (current && segments.length > 0) current = step(metaModelOf(context), current, segments, navigation);
  return { ...navigation, resolvedPath: current };
}

/** Takes a term cast, a navigation property or a run of properties off the segments, and gives the path reached. */
function step(model: ODataMetaModel, from: string, segments: string[], navigation: Navigation): string | undefined {
  const [segment] = segments;
  if (segment.startsWith("@")) {
    segments.shift();
    return `${from}/${segment.slice(1)}`;
  }

  const type = typeAt(model, from);
  const end = model.getODataAssociationEnd(type, segment);
  if (!end) return model.getODataProperty(type, segments, true);

  segments.shift();
  navigation.associationSetEnd = model.getODataAssociationSetEnd(type, segment);
  navigation.navigationProperties.push(segment);
  navigation.navigationAfterMultiple ||= navigation.isMultiple;
  navigation.isMultiple = end.multiplicity === "*";
  return model.getODataEntityType(end.type, true);
}
