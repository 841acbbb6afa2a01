import { declareClass, type Optional, published } from "../../base/classes";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import { handleAggregations } from "../../base/managed/forwarding";
import { handDown } from "../../base/managed/propagation";
import type { default as ManagedObject, CloneOptions, LocalIds } from "../../base/ManagedObject";
import type Control from "../../core/Control";
import ViewSettingsItem from "./ViewSettingsItem";

const CONTROL = "customControl";

/** A filter with a control of its own. The control remains the item's, even while the dialog's page is its parent. */
@published
export default class ViewSettingsCustomItem extends declareClass(ViewSettingsItem, "qel.m.ViewSettingsCustomItem", {
  library: "qel.m",
  properties: {
    /** How many conditions are in force. The application keeps it current, and the dialog shows it. */
    filterCount: { type: "int", group: "Behavior", defaultValue: 0 },
  },
  aggregations: {
    customControl: { type: "qel.ui.core.Control", multiple: false },
  },
}) {
  /** @internal */
  _oLentControl?: ManagedObject;

  override exit(): void {
    this.destroyCustomControl();
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    return this._oLentControl ? cloneForwardedChildren(this, clone, [CONTROL], localIds, options) : clone;
  }

  /** Hands models and contexts down, also to a control that is on the dialog's page. */
  override propagateProperties(which: string | true | undefined): void {
    super.propagateProperties(which);
    const lent = this._oLentControl;
    if (lent && !lent.bIsDestroyed) handDown(lent, this._getPropertiesToPropagate(), which);
  }

  override _removeChild(child: ManagedObject, aggregation?: string, suppressInvalidate?: boolean): void {
    super._removeChild(child, aggregation, suppressInvalidate);
    if (aggregation === CONTROL) this._oLentControl = child;
  }

  override setCustomControl(control: Optional<Control>): this {
    super.setCustomControl(control);
    this._oLentControl = undefined;
    return this;
  }

  override destroyCustomControl(): this {
    this._oLentControl?.destroy();
    this._oLentControl = undefined;
    return super.destroyCustomControl();
  }
}

handleAggregations(ViewSettingsCustomItem.prototype, ({ _oLentControl: lent }, name, operation) =>
  name === CONTROL && operation === "getAggregation" && lent && !lent.bIsDestroyed ? () => lent : undefined,
);
