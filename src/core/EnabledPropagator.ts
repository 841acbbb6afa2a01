import type ManagedObject from "../base/ManagedObject";
import Control from "./Control";

interface Switchable extends Control {
  getEnabled?(): boolean;
  setEnabled?(enabled: boolean): this;
  /** The state of a control whose class has no `enabled` property. */
  _bEnabled?: boolean;
  _bFollowsAncestors?: true;
}

/**
 * Mixin that makes `getEnabled` answer false also inside a disabled control: `EnabledPropagator.call(Class.prototype)`.
 * The control's own value stays readable as the property `enabled`. A class without that property gets `getEnabled` and
 * `setEnabled`, with `defaultValue` as their initial state.
 */
export default function EnabledPropagator(this: Switchable, defaultValue = true): void {
  this._bFollowsAncestors = true;

  const isEnabledItself =
    this.getEnabled ??
    function (this: Switchable) {
      return this._bEnabled ?? defaultValue;
    };

  this.getEnabled = function () {
    return isEnabledItself.call(this) && !hasDisabledAncestor(this);
  };

  this.setEnabled ??= function (this: Switchable, enabled) {
    this._bEnabled = enabled;
    this.invalidate();
    return this;
  };
}

function hasDisabledAncestor(object: ManagedObject): boolean {
  const parent = object.getParent();
  if (!parent) return false;

  const control: Switchable | undefined = parent instanceof Control ? parent : undefined;
  if (control?.getEnabled?.() === false) return true;
  // A parent that follows its own ancestors has answered for them too.
  return !control?._bFollowsAncestors && hasDisabledAncestor(parent);
}
