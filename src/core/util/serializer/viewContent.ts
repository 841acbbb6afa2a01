import type ManagedObject from "../../../base/ManagedObject";
import type { AggregationInfo } from "../../../base/ManagedObjectMetadata";
import { getObject } from "../../../kit/objects";
import type Element from "../../Element";
import type View from "../../mvc/View";
import type Delegate from "./delegate/Delegate";
import Serializer from "./Serializer";

/**
 * A serializer that leaves out the custom data that a control gives itself, which would be there twice once read back.
 */
class DefinitionSerializer extends Serializer {
  protected override _getElements(control: ManagedObject, aggregation: AggregationInfo): Element[] {
    const elements = super._getElements(control, aggregation);
    if (aggregation.name !== "customData") return elements;
    return elements.filter((entry) => !entry.getProperty<string>("key").startsWith("qel-ui-"));
  }
}

/** Serializes a view's content. A view inside it is written without its own content. */
export function serializeContent(view: View, delegate: Delegate, ownerWindow: Window | null | undefined): string {
  return new DefinitionSerializer(view, delegate, true, ownerWindow, isView).serialize();
}

/** Returns the attribute that names the view's controller, with a blank before it; "" for a view without one. */
export function controllerAttribute(view: View, attributeName: string): string {
  const controllerName = view.getControllerName?.();
  return controllerName ? ` ${attributeName}="${controllerName}"` : "";
}

function isView(this: Serializer, control: ManagedObject): boolean {
  return control instanceof getObject<typeof View>("qel.ui.core.mvc.View", undefined, this._oWindow)!;
}
