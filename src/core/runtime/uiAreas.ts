import { createPropagatedProperties, inherit } from "../../base/managed/propagation";
import { uid } from "../../kit/uid";
import type Core from "../Core";
import { STATIC_AREA_ID } from "../rendering/preserveArea";
import UIArea from "../UIArea";

export function createUIArea(core: Core, nodeOrId: HTMLElement | string): UIArea {
  if (!nodeOrId) throw new Error("oDomRef must not be null");
  const node = typeof nodeOrId === "string" ? findNode(core, nodeOrId) : nodeOrId;
  node.id ||= uid();

  const existing: UIArea | undefined = core.mUIAreas[node.id];
  if (existing) {
    existing.setRootNode(node);
    return existing;
  }
  const area = new UIArea(core, node);
  core.mUIAreas[node.id] = area;
  handDownModels(core, area, true);
  return area;
}

/** Hands the core's models to an area, as a parent does to a child. The bindings on one model, or on all, follow. */
export function handDownModels(core: Core, area: UIArea, which: string | true | undefined): void {
  const inherited = createPropagatedProperties();
  Object.assign(inherited.oModels, core.oModels);
  inherit(area, inherited);
  area.propagateProperties(which);
}

function findNode(core: Core, id: string): HTMLElement {
  const node = id === STATIC_AREA_ID ? getStaticAreaNode(core) : document.getElementById(id);
  if (!node) throw new Error(`DOM element with ID '${id}' not found in page, but application tries to insert content.`);
  return node;
}

/** Returns the node for popups and hidden texts. It is not positioned, so it clips nothing that positions itself. */
export function getStaticAreaNode(core: Core): HTMLElement {
  let node = document.getElementById(STATIC_AREA_ID);
  if (!node) {
    if (!document.body) throw new Error("DOM is not ready yet. Static UIArea cannot be created.");
    node = document.createElement("div");
    node.id = STATIC_AREA_ID;
    // Inline, because it must take no room even before the style sheet has arrived. At the start of the line,
    // because a popup that is not placed yet would otherwise hang over the page's edge, and make a phone zoom out.
    node.style.cssText = "float: inline-start; width: 0; height: 0; overflow: hidden";
    document.body.append(node);
  }
  if (core.getUIArea(node)?.getRootNode() !== node) createUIArea(core, node);
  return node;
}
