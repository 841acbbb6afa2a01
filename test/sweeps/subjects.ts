/*
 * Gathers what the sweeps try, and shows one subject at a time. While the module loads, it loads
 * every library found in the source folders, waits for the style sheets, and only then derives the
 * lists of classes, bare controls and gallery scenes. Because it awaits at the top level,
 * importers see the lists complete. Scenes are functions or gallery screens that `show` renders
 * into a box of its own.
 */
import { onTestFinished } from "vitest";
import type Control from "../../src/core/Control";
import { getCore } from "../../src/kit/core";
import { getResourceName } from "../../src/kit/modulePaths";
import { requirePath } from "../../src/kit/modules";
import { PAGES, type Scene, type Screen, showScene } from "../gallery/scenes";
import "../gallery/gallery.css";
import { sheetsLoaded } from "../support/boot";
import { NOT_ON_THEIR_OWN } from "./exceptions";

/** Something for a sweep to try: a control with its default settings, or a gallery scene. */
export interface Subject {
  name: string;
  scene: Scene | Screen;
}

for (const file of Object.keys(import.meta.glob("../../src/*/library.ts"))) {
  // "../../src/layout/library.ts" gives "layout" and so "qel.ui.layout"; only "m" lies outside
  // "qel.ui".
  const folder = file.split("/").at(-2);
  getCore().loadLibrary(folder === "m" ? "qel.m" : `qel.ui.${folder}`);
}
await sheetsLoaded(document);

const libraries = Object.values(getCore().getLoadedLibraries());

export const CONTROLS = libraries.flatMap((library) => library.controls);
export const ELEMENTS = libraries.flatMap((library) => library.elements);

export const pathOf = (className: string) => getResourceName(className, "");

export const classOf = (name: string) => requirePath(pathOf(name)) as typeof Control;

export const standsAlone = (name: string) => !(name in NOT_ON_THEIR_OWN) && !classOf(name).getMetadata().isAbstract();

export const BARE_CONTROLS: Subject[] = CONTROLS.filter(standsAlone).map((name) => ({
  name,
  scene: () => new (classOf(name))(),
}));

export const SCENES: Subject[] = [];
for (const [page, load] of PAGES) {
  for (const [title, scene] of Object.entries(await load())) SCENES.push({ name: `gallery/${page}: ${title}`, scene });
}

export interface Shown {
  controls: Control[];
  remove(): void;
}

/** Renders a subject until `remove` is called or the test ends. */
export async function show({ scene }: Subject): Promise<Shown> {
  const box = document.body.appendChild(document.createElement("div"));
  const controls = await showScene(scene, box);
  const area = controls[0].getUIArea();
  // May run twice, by hand and again when the test ends. The first run empties `controls`, also
  // for the caller who holds the same array, and detaches the box, so the second finds nothing
  // left to destroy.
  const remove = () => {
    for (const control of controls.splice(0)) control.destroy();
    if (box.isConnected) area?.destroy();
    box.remove();
    getCore().applyChanges();
  };
  onTestFinished(remove);
  return { controls, remove };
}
