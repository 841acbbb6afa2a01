// Where the sweeps of renderings show a scene, and how they find their way around in it.

import { declareClass, published } from "../../src/base/classes";
import Control from "../../src/core/Control";
import type { RenderWriter } from "../../src/core/rendering/RenderManager";
import { getCore } from "../../src/kit/core";
import { isScreen, type Screen } from "../gallery/scenes";
import { complete, runTimers } from "./clock";
import type { Subject } from "./subjects";

/** A container that adds nothing to its content. */
@published
export class Holder extends declareClass(Control, "sweeps.Holder", {
  aggregations: { content: { singularName: "content" } },
  renderer(rm: RenderWriter, holder: Control) {
    rm.write("<div").writeControlData(holder).write(' style="display: contents">');
    for (const child of holder.getAggregation<Control[]>("content", [])) rm.renderControl(child);
    rm.write("</div>");
  },
}) {}

/** A scene's controls, not yet in a parent, and an empty holder in a box of the page. */
export interface Stage {
  box: HTMLElement;
  root: Holder;
  controls: Control[];
  /** Does what the scene does once it is rendered, such as opening its popup. */
  act(): Promise<unknown>;
}

/** Builds a scene for the duration of `work`. */
export async function onStage<Result>({ scene }: Subject, work: (stage: Stage) => Promise<Result>): Promise<Result> {
  const { build, act }: Screen = isScreen(scene) ? scene : { build: scene };
  const others = new Set(allControls());
  const box = document.body.appendChild(document.createElement("div"));
  box.className = isScreen(scene) ? "galleryScreen" : "galleryScene";
  const root = new Holder();
  root.placeAt(box);
  const area = root.getUIArea();
  const controls = [build()].flat();
  try {
    return await work({ box, root, controls, act: async () => act && complete(act(controls)) });
  } finally {
    root.destroy();
    for (const control of allControls()) if (!others.has(control) && isLeftOpen(control)) control.destroy();
    area?.destroy();
    box.remove();
    await runTimers();
    scrollTo(0, 0);
  }
}

const allControls = () => Object.values(getCore().mElements).filter((element) => element instanceof Control);

const isLeftOpen = (control: Control) => control.getDomRef()?.parentElement === getCore().getStaticAreaRef();

/** What only a screen reader gets. */
const HEARD = ".qelUiInvisibleText, .qelMInputBaseAnnouncement";

/** The nodes that are laid out in the box and in the open popups. */
export function shownNodes(box: HTMLElement): HTMLElement[] {
  return [box, getCore().getStaticAreaRef()]
    .flatMap((area) => [...area.querySelectorAll<HTMLElement>("*")])
    .filter((node) => node.checkVisibility({ visibilityProperty: true }) && !node.closest(HEARD));
}

/** The controls around a node, the innermost first. */
export function controlsAround(node: Element | null): Control[] {
  if (!node) return [];
  const control = getCore().byId(node.id);
  return [...(control instanceof Control ? [control] : []), ...controlsAround(node.parentElement)];
}

export const classOf = (control?: Control): string => control?.getMetadata().getName() ?? "the page";

/** Names a node without its id, which differs each time that a scene is built. */
export const nameOf = (node: Element): string =>
  `${[node.localName, ...[...node.classList].toSorted()].join(".")} of ${classOf(controlsAround(node)[0])}`;

/** The last of each kind, so that a list of fifty rows costs no more than one of two. */
export const oneOfEach = <Item>(items: Item[], kindOf: (item: Item) => string): Item[] => [
  ...new Map(items.map((item) => [kindOf(item), item])).values(),
];

export const isFocusable = (node: HTMLElement): boolean =>
  node.matches(":is([tabindex], a[href], button, input, select, textarea):not(:disabled, img[role=presentation])");
