import type { ComponentDeclaration } from "../../core/component/descriptor";

/** What a class says about itself. */
export interface MetadataBlock extends ComponentDeclaration {
  /** The dotted name of the base class. Class creation fills it in. */
  baseType?: string;
  abstract?: boolean;
  final?: boolean;
  deprecated?: boolean;
  stereotype?: string;
  interfaces?: readonly string[];
  /** What the facade exposes besides the members whose names count as public. */
  publicMethods?: readonly string[];
  __version?: number;

  // Managed classes
  library?: string;
  properties?: Record<string, PropertyDeclaration | string>;
  aggregations?: Record<string, AggregationDeclaration | string>;
  associations?: Record<string, AssociationDeclaration | string>;
  events?: Record<string, EventDeclaration>;
  /** The aggregation that takes the untagged children of an XML view. */
  defaultAggregation?: string;
  /** Settings that the class reads itself. */
  specialSettings?: Record<string, boolean | { type: string }>;

  // Elements
  visibility?: "public" | "hidden";
  designTime?: boolean | object;
}

/** The second argument of `extend`: the metadata block, an optional constructor, and the members of the class. */
export interface ClassInfo {
  metadata?: object | string;
  [member: string]: unknown;
}

interface Declaration {
  deprecated?: boolean;
  since?: string;
}

export interface PropertyDeclaration extends Declaration {
  /** For the generated types: the class replaces the setter with one that has no result. */
  returnsNothing?: boolean;
  /** "string" unless given. */
  type?: string;
  group?: string;
  defaultValue?: unknown;
  /** Adds `bindName` and `unbindName`. Every property can be bound with `bindProperty` anyway. */
  bindable?: boolean | "bindable";
}

export interface AssociationDeclaration extends Declaration {
  /** For the generated types: the class replaces the getter and `remove` with versions that answer with objects. */
  resolved?: boolean;
  /** "qel.ui.core.Control" unless given. */
  type?: string;
  /** Unless given, an aggregation is multiple and an association is not. */
  multiple?: boolean;
  /** Unless given, the name without its plural ending. */
  singularName?: string;
  /** A hidden aggregation has no accessors and is no setting. */
  visibility?: "public" | "hidden";
}

export interface AggregationDeclaration extends AssociationDeclaration {
  bindable?: boolean | "bindable";
  /** Data types whose plain values may stand in place of a child. */
  altTypes?: readonly string[];
  _doesNotRequireFactory?: boolean;
  /** For the generated types: the class replaces `add`, `insert` and the removals with versions that have no result. */
  returnsNothing?: boolean;
}

export interface EventDeclaration extends Declaration {
  parameters?: Record<string, { type: string; deprecated?: boolean } | string>;
  allowPreventDefault?: boolean;
  enableEventBubbling?: boolean;
}
