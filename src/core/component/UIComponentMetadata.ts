import type { CompleteClassInfo } from "../../base/Metadata";
import { isEmptyObject, isPlainObject } from "../../kit/objects";
import { ViewType } from "../enums";
import type { ViewSettings } from "../mvc/viewFactory";
import ComponentMetadata from "./ComponentMetadata";
import type { ComponentDeclaration, Descriptor } from "./descriptor";
import { deepMerge } from "./plainData";
import type { RoutingConfig, RoutingSection } from "./routing";

/**
 * The metadata of a UI component, with its root view and routing. Each getter returns a copy, merged with the
 * ancestors' unless told not to.
 */
export default class UIComponentMetadata extends ComponentMetadata {
  static override preprocessClassInfo = ComponentMetadata.preprocessClassInfo;

  override applySettings(classInfo: CompleteClassInfo): void {
    super.applySettings(classInfo);
    const section = this._oStaticInfo.manifest["qel.vantel"];
    if (section.rootView && typeof section.rootView === "string") {
      section.rootView = { viewName: section.rootView, type: ViewType.XML };
    }
  }

  getRootView(doNotMerge?: boolean): ViewSettings | undefined {
    return this._getAndMergeEntry(doNotMerge, "rootView", "getRootView");
  }

  _getRoutingSection(doNotMerge?: boolean): RoutingSection | undefined {
    return this._getAndMergeEntry(doNotMerge, "routing", "_getRoutingSection");
  }

  getRoutingConfig(doNotMerge?: boolean): RoutingConfig | undefined {
    return this._getRoutingSection(doNotMerge)?.config;
  }

  getRoutes(doNotMerge?: boolean): RoutingSection["routes"] {
    return this._getRoutingSection(doNotMerge)?.routes;
  }

  /**
   * Returns an entry merged over the parent's. The parent is asked through its getter, which its metadata class may
   * have overridden.
   */
  _getAndMergeEntry<Entry extends object>(
    doNotMerge: boolean | undefined,
    entryName: "rootView" | "routing",
    getterName: "getRootView" | "_getRoutingSection",
  ): Entry | undefined {
    const own = this._getFrameworkSection()[entryName];
    const parent = this.getParent();
    const inherited = !doNotMerge && parent instanceof UIComponentMetadata ? parent[getterName](doNotMerge) : undefined;
    const merged = deepMerge<object>(inherited, isPlainObject(own) ? own : undefined);
    return isEmptyObject(merged) ? undefined : (merged as Entry);
  }

  /**
   * Converts the metadata block to a descriptor. Takes the root view and the routing from the block too, where the
   * descriptor leaves them out.
   */
  override _convertLegacyMetadata(declared: ComponentDeclaration, descriptor: Descriptor): void {
    super._convertLegacyMetadata(declared, descriptor);
    const section = descriptor["qel.vantel"];
    section.rootView ||= declared.rootView;
    section.routing ||= declared.routing;
  }
}
