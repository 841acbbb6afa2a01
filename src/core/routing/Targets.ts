import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type AttachArguments, type EventHandler } from "../../base/EventProvider";
import { createDictionary } from "../../base/managed/dictionary";
import { log } from "../../kit/log";
import { deepMerge } from "../component/plainData";
import Target, { type TargetDisplay, type TargetOptions } from "./Target";
import type Views from "./Views";

export interface TargetsOptions {
  /** Creates and keeps the views. It is not destroyed with the targets. */
  views: Views;
  /** Defaults for every target. */
  config?: TargetOptions;
  targets?: Record<string, TargetOptions>;
}

export interface NamedDisplay extends TargetDisplay {
  name: string;
}

type DisplayEvent = Event<NamedDisplay, Targets>;

/** A registry of named targets, each a view and the place where it goes. */
@published
export default class Targets extends declareClass(EventProvider, "qel.ui.core.routing.Targets") {
  declare M_EVENTS: { readonly DISPLAY: "display" };

  _mTargets?: Partial<Record<string, Target>>;
  _oConfig?: TargetOptions;
  _oViews?: Views;
  bIsDestroyed?: boolean;

  constructor(options: TargetsOptions) {
    super();
    this._oConfig = options.config;
    this._oViews = options.views;
    this._createTargets(options);
  }

  /** Displays the named targets in the given order, each with the same data. */
  display(names: string | readonly string[], data?: object): this {
    return this._display(names, data);
  }

  getViews(): Views | undefined {
    return this._oViews;
  }

  /** Returns the named target. Given a list, returns those that exist and logs the others. */
  getTarget(name: string): Target | undefined;
  getTarget(names: string[]): Target[];
  getTarget(names: string | string[]): Target | Target[] | undefined {
    if (!Array.isArray(names)) return this._mTargets?.[names];
    return names.flatMap((name) => {
      const target = this.getTarget(name);
      if (!target) log.error(`The target you tried to get "${name}" does not exist!`, this);
      return target ?? [];
    });
  }

  /** Listens to "display", which is fired whenever one of the targets has been displayed. */
  attachDisplay(...registration: AttachArguments<DisplayEvent>): this {
    return this.attachEvent(this.M_EVENTS.DISPLAY, ...registration);
  }

  detachDisplay(handler: EventHandler<DisplayEvent>, listener?: object): this {
    return this.detachEvent(this.M_EVENTS.DISPLAY, handler, listener);
  }

  fireDisplay(parameters?: NamedDisplay): this {
    return this.fireEvent(this.M_EVENTS.DISPLAY, parameters);
  }

  override destroy(): this {
    super.destroy();
    for (const target of this._getAll()) target.destroy();
    this._mTargets = this._oViews = this._oConfig = undefined;
    this.bIsDestroyed = true;
    return this;
  }

  /** Creates one target. A subclass overrides this to use its own target class. */
  _constructTarget(options: TargetOptions, parent?: Target): Target {
    return new Target(options, this._oViews!, parent);
  }

  /** Displays the targets for a route. Unlike `display`, subclasses add no navigation here. */
  _display(names: string | readonly string[], data?: object): this {
    for (const name of [names].flat()) this._displaySingleTarget(name, data);
    return this;
  }

  _displaySingleTarget(name: string, data?: object): void {
    const target = this.getTarget(name);
    if (target) target.display(data);
    else log.error(`The target with the name "${name}" does not exist!`, this);
  }

  /** Sets the root view of the targets that name none. A component calls this once its root view exists. */
  _setRootViewId(id: string): void {
    for (const target of this._getAll()) target._oOptions.rootView ??= id;
  }

  /** Creates all targets and then links their parents, so a target may name a parent that is declared after it. */
  protected _createTargets({ targets }: TargetsOptions): void {
    this._mTargets = createDictionary();
    for (const [name, options] of Object.entries(targets ?? {})) {
      this._mTargets[name] = this._createTarget(name, options);
    }
    for (const target of this._getAll()) this._linkParent(target);
  }

  private _createTarget(name: string, options: TargetOptions): Target {
    const target = this._constructTarget(deepMerge<TargetOptions>({ name }, this._oConfig, options));
    target.attachDisplay((event) => {
      const { view, control, config, data } = event.getParameters();
      this.fireDisplay({ name, view, control, config, data });
    });
    return target;
  }

  private _linkParent(target: Target): void {
    const { name, parent } = target._oOptions;
    if (!parent) return;
    target._oParent = this.getTarget(parent);
    if (target._oParent) return;
    log.error(`The target '${name} has a parent '${parent}' defined, but it was not found in the other targets`, this);
  }

  private _getAll(): Target[] {
    return Object.values(this._mTargets ?? {}).filter((target) => target !== undefined);
  }
}

Targets.prototype.M_EVENTS = { DISPLAY: "display" };
