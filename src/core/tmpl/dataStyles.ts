// Which classes and styles an element of a template may get from data, so that it cannot lie over the rest of the page.

import { log } from "../../kit/log";
import { isOwnClass } from "../../kit/sanitize";
import { staysInPlace } from "../../platform/sanitizer/styles";

const SIZE = /^(?:min-|max-)?(?:width|height)$/;

const squeeze = (text: string) => text.replaceAll(/\s/g, "").toLowerCase();

/** Refuses a class of the framework that `data` has brought in. */
export function acceptsClass(name: string, data: string, origin: object): boolean {
  if (!isOwnClass(name) || !data.includes(name)) return true;
  log.error(`The class "${name}" comes from data, but belongs to the framework. It is left out.`, origin);
  return false;
}

/**
 * Returns the declarations of a style, without those that `data` has brought in to do more than change looks. In a style
 * that is all made of data, a size is welcome too, since it makes its own room. It is not in a template's
 * "color:{/colour}": the element may be a badge that lies over others.
 */
export function acceptStyles(style: string, data: string, origin: object): string[] {
  const known = squeeze(data);
  const takesSizes = squeeze(style).startsWith(known);
  return style.split(";").filter((declaration) => {
    const name = declaration.slice(0, declaration.indexOf(":") + 1);
    if (!name) return false;
    if (!known.includes(squeeze(name)) || isHarmless(declaration, takesSizes)) return true;
    log.error(`The style "${declaration.trim()}" comes from data, and could cover the page. It is left out.`, origin);
    return false;
  });
}

function isHarmless(declaration: string, takesSizes: boolean): boolean {
  const { style } = document.createElement("span");
  style.cssText = declaration;
  return style.length > 0 && ((takesSizes && SIZE.test(style[0])) || staysInPlace(style));
}
