import type Control from "../../src/core/Control";
import { requirePath } from "../../src/kit/modules";

type Class = new (settings?: object) => Control;

const classOf = (name: string) => requirePath(`qel/${name.replaceAll(".", "/")}`) as Class;

/** Makes an object from its class's name without the leading "qel.". */
export const make = Object.assign((name: string, settings?: object): Control => new (classOf(name))(settings), {
  classOf,
});
