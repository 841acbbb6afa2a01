import { declareClass, published } from "../../base/classes";
import type { default as CoreTarget, TargetOptions } from "../../core/routing/Target";
import CoreTargets, { type TargetsOptions as CoreOptions } from "../../core/routing/Targets";
import { toDirectionInfo } from "./navigationRequests";
import Target from "./Target";
import TargetHandler from "./TargetHandler";

export interface TargetsOptions extends CoreOptions {
  /** A handler to use in place of a new one. It is not destroyed with the targets. */
  targetHandler?: TargetHandler;
}

/**
 * Targets that navigate: a navigation container or split container moves to the view, with the target's `transition`
 * and in the direction that its `viewLevel` gives.
 */
@published
export default class Targets extends declareClass(CoreTargets, "qel.m.routing.Targets") {
  declare _oTargetHandler?: TargetHandler;
  declare _bHasOwnTargetHandler: boolean;
  declare _oLastDisplayedTarget?: CoreTarget;

  /** Creates the targets. Unlike the base class, it accepts a `targetHandler`. */
  constructor(options: TargetsOptions) {
    super(options);
  }

  getTargetHandler(): TargetHandler | undefined {
    return this._oTargetHandler;
  }

  /**
   * Displays the targets and then navigates to them in one step. The last target's `viewLevel` decides the direction.
   */
  override display(names: string | readonly string[], data?: object): this {
    this._oLastDisplayedTarget = undefined;
    super.display(names, data);
    this._oTargetHandler?.navigate(toDirectionInfo(this._getLastOptions()));
    return this;
  }

  override destroy(): this {
    super.destroy();
    if (this._bHasOwnTargetHandler) this._oTargetHandler?.destroy();
    this._oTargetHandler = undefined;
    return this;
  }

  override _constructTarget(options: TargetOptions, parent?: CoreTarget): Target {
    return new Target(options, this._oViews!, parent, this._oTargetHandler!);
  }

  override _displaySingleTarget(name: string, data?: object): void {
    this._oLastDisplayedTarget = this.getTarget(name) ?? this._oLastDisplayedTarget;
    super._displaySingleTarget(name, data);
  }

  /** @internal */
  _getLastOptions(): TargetOptions | undefined {
    return this._oLastDisplayedTarget?._oOptions;
  }

  protected override _createTargets(options: TargetsOptions): void {
    this._oTargetHandler = options.targetHandler ?? new TargetHandler();
    this._bHasOwnTargetHandler = !options.targetHandler;
    super._createTargets(options);
  }
}
