import { declareClass, published } from "../../../../base/classes";
import EventProvider from "../../../../base/EventProvider";
import type ManagedObject from "../../../../base/ManagedObject";

/**
 * Decides what a serializer writes at each step; this base writes nothing. A control is given with the aggregation of
 * its parent in which it sits, and with whether that is the default one. The root has neither.
 */
@published
export default class Delegate extends declareClass(EventProvider, "qel.ui.core.util.serializer.delegate.Delegate") {
  start(_control: ManagedObject, _aggregation?: string, _isDefaultAggregation?: boolean): string {
    return "";
  }

  /** Returns the text that directly follows that of `start`. */
  middle(_control: ManagedObject, _aggregation?: string, _isDefaultAggregation?: boolean): string {
    return "";
  }

  /** Returns the text that follows the control's aggregations. */
  end(_control: ManagedObject, _aggregation?: string, _isDefaultAggregation?: boolean): string {
    return "";
  }

  /** Returns the text before an aggregation's content. Not called for an empty aggregation. */
  startAggregation(_control: ManagedObject, _aggregation: string): string {
    return "";
  }

  endAggregation(_control: ManagedObject, _aggregation: string): string {
    return "";
  }
}
