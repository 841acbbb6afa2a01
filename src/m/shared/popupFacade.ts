import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";

const base = Control.prototype;

/** Mixin for a control that has no node of its own: its style classes go to the popup control that shows it. */
export function forwardStyleClasses<Facade extends Control>(
  prototype: Facade,
  popupOf: (facade: Facade) => Control,
): void {
  const cloneOwn = Reflect.get(prototype, "clone");
  Object.assign(prototype, {
    addStyleClass(this: Facade, name: string) {
      popupOf(this).addStyleClass(name);
      return base.addStyleClass.call(this, name);
    },

    removeStyleClass(this: Facade, name: string) {
      popupOf(this).removeStyleClass(name);
      return base.removeStyleClass.call(this, name);
    },

    clone(this: Facade, idSuffix?: string, localIds?: LocalIds, options?: CloneOptions) {
      const clone = cloneOwn.call(this, idSuffix, localIds, options);
      for (const name of this.aCustomStyleClasses ?? []) clone.addStyleClass(name);
      return clone;
    },
  });
}
