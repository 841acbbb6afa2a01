/*
 * Produces text from a tree of controls, while the delegate decides what that text looks like. For
 * each control, the walk asks the delegate for a start and a middle part, then descends into the
 * aggregations, and closes with the end part. _serializeRecursive and _serializeAggregations call
 * each other, passing the level on, and level 0 marks the root.
 */
import { declareClass, published } from "../../../base/classes";
import EventProvider from "../../../base/EventProvider";
import type ManagedObject from "../../../base/ManagedObject";
import type { AggregationInfo } from "../../../base/ManagedObjectMetadata";
import { assert } from "../../../kit/assert";
import { getObject } from "../../../kit/objects";
import type Element from "../../Element";
import { getWrittenContent } from "./content";
import type Delegate from "./delegate/Delegate";

/** Returns true for a control whose aggregations are to be left out. It is not called for the root. */
export type AggregationFilter = (this: Serializer, control: ManagedObject) => boolean;

/** Walks a tree of controls depth first, and joins the texts that a delegate gives for each step. */
@published
export default class Serializer extends declareClass(EventProvider, "qel.ui.core.util.serializer.Serializer") {
  _oRootControl: ManagedObject;
  _delegate: Delegate;
  _bSkipRoot: boolean;
  _oWindow: Window;
  _fnSkipAggregations?: AggregationFilter;

  /**
   * @param skipRoot writes only what is in the root's aggregations
   * @param ownerWindow the window whose framework the controls belong to
   */
  constructor(
    root: ManagedObject,
    delegate: Delegate,
    skipRoot?: boolean,
    ownerWindow?: Window | null,
    skipAggregations?: AggregationFilter,
  ) {
    super();
    this._oRootControl = root;
    this._delegate = delegate;
    this._bSkipRoot = Boolean(skipRoot);
    // Falls back to the window this code runs in if none is given.
    this._oWindow = ownerWindow ?? window;
    this._fnSkipAggregations = skipAggregations;
  }

  serialize(): string {
    return this._serializeRecursive(this._oRootControl, 0);
  }

  /**
   * For the root, aggregation and isDefault are undefined, as it is not written as part of a
   * parent.
   */
  _serializeRecursive(control: ManagedObject, level: number, aggregation?: string, isDefault?: boolean): string {
    assert(control, "The control must not be undefined");
    // Only the root's own tags and the marks around its aggregations are dropped. Its children run
    // at level 1 and are written in full.
    if (level === 0 && this._bSkipRoot) return this._serializeAggregations(control, level, false);

    const delegate = this._delegate;
    // The entries are evaluated in order, so the delegate gets its calls in the order of the text:
    // a root with one child in "content" gives start, middle, startAggregation, the child,
    // endAggregation, end.
    return [
      delegate.start(control, aggregation, isDefault),
      delegate.middle(control, aggregation, isDefault),
      level > 0 && this._fnSkipAggregations?.(control) ? "" : this._serializeAggregations(control, level, true),
      delegate.end(control, aggregation, isDefault),
    ].join("");
  }

  _isDefaultAggregation(control: ManagedObject, aggregation: string): boolean {
    return control.getMetadata().getDefaultAggregationName() === aggregation;
  }

  /** @internal */
  protected _getElements(control: ManagedObject, aggregation: AggregationInfo): Element[] {
    // Each window has its own Element class, and instanceof fails for objects from another one.
    // With the wrong window, the controls would be filtered out.
    const ElementClass = getObject<typeof Element>("qel.ui.core.Element", undefined, this._oWindow)!;
    return getWrittenContent(control, aggregation).filter((entry) => entry instanceof ElementClass);
  }

  private _serializeAggregations(control: ManagedObject, level: number, isWritten: boolean): string {
    const texts: string[] = [];
    for (const aggregation of Object.values(control.getMetadata().getAllAggregations())) {
      const elements = this._getElements(control, aggregation);
      // An aggregation without elements leaves no trace, not even its start and end marks.
      if (elements.length === 0) continue;

      const { name } = aggregation;
      if (isWritten) texts.push(this._delegate.startAggregation(control, name));
      const isDefault = this._isDefaultAggregation(control, name);
      for (const element of elements) texts.push(this._serializeRecursive(element, level + 1, name, isDefault));
      if (isWritten) texts.push(this._delegate.endAggregation(control, name));
    }
    return texts.join("");
  }
}
