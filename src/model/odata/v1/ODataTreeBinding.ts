import { declareClass, published } from "../../../base/classes";
import { getOwn } from "../../../kit/objects";
import { withoutKeyPredicate } from "../../../platform/odata/serviceMetadata";
import type Binding from "../../Binding";
import ChangeReason from "../../ChangeReason";
import type Context from "../../Context";
import type { Filters } from "../../Filter";
import FilterType from "../../FilterType";
import TreeBinding from "../../TreeBinding";
import type { NameSet } from "../keys";
import type { ListParameters } from "../serviceListBinding";
import ODataContextBinding from "./ODataContextBinding";
import ODataListBinding from "./ODataListBinding";
import type ODataModel from "./ODataModel";

export interface TreeParameters extends ListParameters {
  /** For each entity set, the navigation property that leads to the children of its entities. */
  navigation?: Record<string, string>;
  /** For a path to one entity: whether that is the root, or its children are the roots. */
  displayRootNode?: boolean;
}

/**
 * Binds a hierarchy that navigation properties form. The children of a node are read when they are first asked for,
 * unless they came expanded, and announced by "change". Filters, `expand` and `select` concern the top level.
 */
@published
export default class ODataTreeBinding extends declareClass(TreeBinding, "qel.ui.model.odata.ODataTreeBinding") {
  declare oModel: ODataModel;
  declare mParameters?: TreeParameters;

  // The inner bindings are not registered with the model. This one passes its checks on to them.
  private _oRootList?: ODataListBinding;
  private _oRootEntity?: ODataContextBinding;
  private readonly _mChildLists = new Map<Context, ODataListBinding>();
  private _aControlFilters?: Filters;
  /** Collects the changes of inner bindings during a check, so that they make one event. */
  private _oChanges?: { found: boolean };

  override initialize(): this {
    if (this.oModel.oMetadata.isLoaded()) this._startOver(ChangeReason.Change);
    return this;
  }

  override getRootContexts(startIndex?: number, length?: number): Context[] {
    const entity = this._getRootEntity();
    if (entity && this.bDisplayRootNode) return startIndex ? [] : [entity];
    return this._getRootList()?.getContexts(startIndex, length) ?? [];
  }

  override getNodeContexts(context: Context, startIndex?: number, length?: number): Context[] {
    return this._getChildList(context)?.getContexts(startIndex, length) ?? [];
  }

  /** Tells whether a node has children. Answers true while they have not been read. */
  override hasChildren(context?: Context | null): boolean {
    const list = context && this._getChildList(context);
    return !!list && (!list.isLengthFinal() || list.getLength() > 0);
  }

  /** Returns the number of a node's children, or of the roots, as far as it is known. */
  override getChildCount(context?: Context | null): number {
    if (!context && this.bDisplayRootNode && this._getRootEntity()) return 1;
    return (context ? this._getChildList(context) : this._getRootList())?.iLength ?? 0;
  }

  override filter(filters?: Filters, filterType?: FilterType): void {
    if (filterType === FilterType.Application) this.aFilters = filters;
    else this._aControlFilters = filters;
    this._startOver(ChangeReason.Filter);
    this._fireFilter({ filters });
  }

  override setContext(context?: Context | null): void {
    if (this._adoptContext(context) && this.isRelative()) this._startOver(ChangeReason.Context);
  }

  override checkUpdate(force?: boolean, changedEntities?: NameSet): void {
    if (this.bSuspended) return;
    this._fireOnce(ChangeReason.Change, force, () => {
      for (const list of this._getLists()) list.checkUpdate(false, changedEntities);
    });
  }

  override refresh(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void {
    this._fireOnce(ChangeReason.Refresh, force, () => {
      this._oRootEntity?.refresh(force, changedEntities);
      for (const list of this._getLists()) list.refresh(force, changedEntities, entityTypes);
    });
  }

  override destroy(): void {
    this._dropInnerBindings();
    super.destroy();
  }

  private _startOver(reason: ChangeReason): void {
    this._dropInnerBindings();
    this._fireChange({ reason });
  }

  private _getLists(): ODataListBinding[] {
    return [this._oRootList ?? [], ...this._mChildLists.values()].flat();
  }

  /** Returns the entity at the bound path; nothing for a collection, and while the entity is being read. */
  private _getRootEntity(): Context | null | undefined {
    const { oModel: model, sPath, oContext } = this;
    if (!this._oRootEntity && model.oMetadata.isLoaded() && model.isList(sPath, oContext) === false) {
      this._oRootEntity = new ODataContextBinding(model, sPath, oContext, this.mParameters);
      this._forwardDataEvents(this._oRootEntity);
      // For a cached entity "change" comes at once, and the caller has no need of it.
      this._oRootEntity.initialize().attachEvent("change", () => this._onInnerChange());
    }
    return this._oRootEntity?.getBoundContext();
  }

  private _getRootList(): ODataListBinding | undefined {
    const { oModel: model, sPath, oContext } = this;
    const entity = this._getRootEntity();
    if (entity) return this._getChildList(entity);
    if (!model.oMetadata.isLoaded() || !model.isList(sPath, oContext)) return undefined;
    return (this._oRootList ??= this._createList(sPath, oContext, this.mParameters, true));
  }

  private _getChildList(node: Context): ODataListBinding | undefined {
    const { navigation = {}, countMode, custom } = this.mParameters ?? {};
    const path = getOwn(navigation, withoutKeyPredicate(node.getPath().slice(1)));
    if (path && !this._mChildLists.has(node)) {
      const isTopLevel = node === this._oRootEntity?.getBoundContext();
      this._mChildLists.set(node, this._createList(path, node, { countMode, custom }, isTopLevel));
    }
    return this._mChildLists.get(node);
  }

  private _createList(path: string, context?: Context | null, parameters?: ListParameters, isTopLevel?: boolean) {
    const list = new ODataListBinding(this.oModel, path, context, [], isTopLevel ? this.aFilters : [], parameters);
    if (isTopLevel && this._aControlFilters) list.filter(this._aControlFilters);
    list.attachEvent("change", () => this._onInnerChange());
    list.attachRefresh(() => this._onInnerChange());
    this._forwardDataEvents(list);
    return list;
  }

  private _forwardDataEvents(inner: Binding): void {
    inner.attachDataRequested(() => this.fireDataRequested());
    inner.attachDataReceived((event) => this.fireDataReceived({ data: event.getParameter("data") }));
  }

  private _onInnerChange(): void {
    if (this._oChanges) this._oChanges.found = true;
    else this._fireChange({ reason: ChangeReason.Change });
  }

  private _fireOnce(reason: ChangeReason, force: boolean | undefined, action: () => void): void {
    const changes = (this._oChanges = { found: false });
    try {
      action();
    } finally {
      this._oChanges = undefined;
    }
    if (force || changes.found) this._fireChange({ reason });
  }

  private _dropInnerBindings(): void {
    for (const list of this._getLists()) {
      list.abortPendingRequest();
      list.destroy();
    }
    this._oRootEntity?.destroy();
    this._oRootEntity = this._oRootList = undefined;
    this._mChildLists.clear();
  }
}
