import { encodeHTML } from "../../kit/encoders";
import { log } from "../../kit/log";
import { isOwnClass, sanitizeHTML } from "../../kit/sanitize";
import { isSafeUrl } from "../../kit/urlSafety";
import { staysInPlace } from "../../platform/sanitizer/styles";
import type { RenderWriter } from "../rendering/RenderManager";
import type DOMAttribute from "./DOMAttribute";
import type DOMElement from "./DOMElement";

const TAG_NAME = /^[a-z][\w.:-]*$/i;
const ATTRIBUTE_NAME = /^[a-z_:][\w.:-]*$/i;
const VOID_TAG = /^(?:area|base|br|col|embed|hr|img|input|link|meta|param|source|track|wbr)$/i;
const ADDRESSES = new Set(["href", "xlink:href", "action", "formaction", "src", "data"]);
const SIZE = /^(?:min-|max-)?(?:width|height)$/;
/** The tags that never run what their `src` names, which may therefore be a "data:" address. */
const MEDIA_TAG = /^(?:audio|img|input|source|track|video)$/i;

/** Writes a `DOMElement`. Names are checked and values are escaped, since all of them may come from data. */
const DOMElementRenderer = {
  render(rm: RenderWriter, element: DOMElement): void {
    const tag = chooseTag(element);
    rm.write(`<${tag}`).writeControlData(element);
    for (const attribute of element.getAttributes()) writeAttribute(rm, element, attribute);
    rm.writeClasses().writeStyles();

    if (VOID_TAG.test(tag)) {
      rm.write("/>");
      return;
    }
    rm.write(">").writeEscaped(element.getText());
    for (const child of element.getElements()) rm.renderControl(child);
    rm.write(`</${tag}>`);
  },
};

function chooseTag(element: DOMElement): string {
  const tag = element.getTag();
  if (TAG_NAME.test(tag)) return tag;
  log.error(`"${tag}" is not a valid tag name. A span is written instead.`, element);
  return "span";
}

function writeAttribute(rm: RenderWriter, element: DOMElement, attribute: DOMAttribute): void {
  const name = attribute.getName();
  const value = attribute.getValue();
  const key = name.toLowerCase();
  if (key === "class") {
    for (const piece of value.split(" ")) addClass(rm, piece.trim(), attribute);
  } else if (key === "style") {
    for (const piece of value.split(";")) addStyle(rm, piece, attribute);
  } else if (!ATTRIBUTE_NAME.test(name)) {
    log.error(`"${name}" is not a valid attribute name. The attribute is left out.`, element);
  } else if (runsScript(element.getTag(), key, attribute)) {
    log.error(`The attribute "${name}" would run script. It is left out.`, element);
  } else {
    rm.writeAttributeEscaped(name, key === "srcdoc" && attribute._holdsData() ? sanitizeHTML(value) : value);
  }
}

/**
 * Tells whether an attribute must be left out because it would run script: an unsafe address, or an event handler made
 * of data.
 */
function runsScript(tag: string, key: string, attribute: DOMAttribute): boolean {
  if (key.startsWith("on")) return attribute._holdsData();
  if (key === "src" && MEDIA_TAG.test(tag)) return false;
  return ADDRESSES.has(key) && !isSafeUrl(attribute.getValue());
}

/** Adds a class, unless data has picked one of the framework's, with which the element could cover the page. */
function addClass(rm: RenderWriter, name: string, attribute: DOMAttribute): void {
  if (isOwnClass(name) && attribute._getData().includes(name)) {
    log.error(`The class "${name}" comes from data, but belongs to the framework. It is left out.`, attribute);
  } else {
    rm.addClass(encodeHTML(name));
  }
}

/** Adds a declaration, unless data has brought it along and the element could lie over the page with it. */
function addStyle(rm: RenderWriter, declaration: string, attribute: DOMAttribute): void {
  const colon = declaration.indexOf(":");
  if (colon < 0) return;
  const name = declaration.slice(0, colon).trim();
  if (declares(attribute._getData(), name) && !isHarmless(declaration)) {
    log.error(
      `The style "${declaration.trim()}" comes from data, and could cover the page. It is left out.`,
      attribute,
    );
  } else {
    rm.addStyle(encodeHTML(name), encodeHTML(declaration.slice(colon + 1).trim()));
  }
}

const declares = (data: string, name: string) =>
  data
    .replaceAll(/\s/g, "")
    .toLowerCase()
    .includes(`${name.replaceAll(/\s/g, "").toLowerCase()}:`);

/** Lets a size pass too, which makes room for itself. */
function isHarmless(declaration: string): boolean {
  const { style } = document.createElement("span");
  style.cssText = declaration;
  return style.length > 0 && (SIZE.test(style[0]) || staysInPlace(style));
}

export default DOMElementRenderer;
