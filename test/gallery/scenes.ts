import type Control from "../../src/core/Control";
import { getCore } from "../../src/kit/core";

/** Makes controls that stand together under one heading. */
export type Scene = () => Control | Control[];

/** A scene that has the window to itself: an app, or something that opens over the page. */
export interface Screen {
  build: Scene;
  /** Runs once the controls are rendered. */
  act?(controls: Control[]): unknown;
}

/** A gallery page's default export: its scenes by heading. */
export type GalleryPage = Record<string, Scene | Screen>;

export function screen<Built extends Control>(build: () => Built, act?: (control: Built) => unknown): Screen {
  return { build, act: ([control]) => act?.(control as Built) };
}

export const isScreen = (scene: Scene | Screen): scene is Screen => typeof scene !== "function";

/** Renders a scene into a box and returns its controls. */
export async function showScene(scene: Scene | Screen, box: HTMLElement): Promise<Control[]> {
  const { build, act }: Screen = isScreen(scene) ? scene : { build: scene };
  const controls = [build()].flat();
  box.className = isScreen(scene) ? "galleryScreen" : "galleryScene";
  for (const control of controls) control.placeAt(box);
  getCore().applyChanges();
  await act?.(controls);
  return controls;
}

const modules = import.meta.glob<GalleryPage>("./pages/*.ts", { import: "default" });

/** Each page's loader, by name. */
export const PAGES = new Map(Object.entries(modules).map(([file, load]) => [file.slice("./pages/".length, -3), load]));
