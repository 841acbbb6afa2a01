/*
 * Importing this starts the three libraries, and the top-level await holds back each importing
 * module until the style sheets are in.
 */
import type Control from "../../src/core/Control";
import { getCore } from "../../src/kit/core";
import { requirePath } from "../../src/kit/modules";
import { sheetsLoaded } from "../support/boot";

for (const library of ["qel.m", "qel.ui.layout", "qel.ui.unified"]) getCore().loadLibrary(library);
await sheetsLoaded(document);

type Class = new (settings?: object) => Control;

/**
 * Dots become slashes, so "m.List" is looked up as "qel/m/List".
 */
const classOf = (name: string) => requirePath(`qel/${name.replaceAll(".", "/")}`) as Class;

/** Makes an object from its class's name without the leading "qel.". */
export const make = Object.assign((name: string, settings?: object): Control => new (classOf(name))(settings), {
  classOf,
});
