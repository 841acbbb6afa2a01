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

/** Refuses a declaration that `data` has brought in, unless it only changes looks or a size, which makes its own room. */
export function acceptsStyle(declaration: string, data: string, origin: object): boolean {
  const isFromData = squeeze(data).includes(squeeze(declaration.slice(0, declaration.indexOf(":") + 1)));
  if (!isFromData || isHarmless(declaration)) return true;
  log.error(`The style "${declaration.trim()}" comes from data, and could cover the page. It is left out.`, origin);
  return false;
}

function isHarmless(declaration: string): boolean {
  const { style } = document.createElement("span");
  style.cssText = declaration;
  return style.length > 0 && (SIZE.test(style[0]) || staysInPlace(style));
}
