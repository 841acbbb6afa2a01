import type Context from "../Context";
import ContextBinding from "../ContextBinding";
import { isIn, keyOf, type NameSet } from "./keys";
import type { ServiceModel } from "./serviceModel";

/** One search for the bound entity. */
export interface Lookup {
  reload: boolean;
  /** Whether "change" fires even for the context that is bound already. */
  force?: boolean;
  /** What the cache had, if that is the reason for reading. */
  cached?: unknown;
}

/**
 * What the context bindings of both OData models have in common. Such a binding reads its entity unless the cache has
 * all that its parameters ask for. It has no name or metadata of its own.
 */
export abstract class ServiceContextBinding extends ContextBinding {
  declare oModel: ServiceModel;

  /** Starts the binding. Does nothing before the metadata is loaded; the model then calls it again. */
  override initialize(): this {
    if (this.oModel.oMetadata.isLoaded()) this._bind();
    return this;
  }

  override setContext(context?: Context | null): void {
    if (this.isRelative() && this._adoptContext(context)) this._bind();
  }

  /** Reads the entity again, unless the given keys show that it has not changed. */
  override refresh(force?: boolean, changedEntities?: NameSet): void {
    const isConcerned = !changedEntities || isIn(changedEntities, keyOf(this._getCached()));
    if (force || isConcerned) this._lookUp({ reload: true, force });
  }

  /** Returns the callback for a lookup that begins now. `reads` tells whether the service is asked. @internal */
  protected abstract _createReceiver(lookup: Lookup, reads: boolean): (context?: Context | null) => void;

  /** @internal */
  protected _lookUp(lookup: Lookup): void {
    const reads = lookup.reload && !!this.oModel.resolve(this.sPath, this.oContext);
    const receive = this._createReceiver(lookup, reads);
    if (reads) this.fireDataRequested();
    const show = (found?: Context | null) => receive(found ?? this._findShown());
    this.oModel.createBindingContext(this.sPath, this.oContext, this.mParameters, show, lookup.reload);
  }

  /**
   * Returns the entity that stays on the screen although a read has found none: the one that is shown, as long as the
   * cache has it at this path and the service has not said that it is gone.
   */
  private _findShown(): Context | null {
    const { oElementContext: shown, oModel: model } = this;
    const isGone = model._oCache.missingPaths.has(model.resolve(this.sPath, this.oContext) ?? "");
    return shown && !isGone && keyOf(this._getCached()) === keyOf(shown) ? shown : null;
  }

  /** @internal */
  protected _setElementContext(context: Context | null, force?: boolean): void {
    if (context === this.oElementContext && !force) return;
    this.oElementContext = context;
    this._fireChange();
  }

  private _bind(): void {
    const cached = this._getCached();
    const reload = this.oModel._isReloadNeeded(
      this.oModel.resolve(this.sPath, this.oContext),
      cached,
      this.mParameters,
    );
    this._lookUp({ reload, force: true, cached });
  }

  private _getCached(): unknown {
    return this.oModel._getObject(this.sPath, this.oContext);
  }
}
