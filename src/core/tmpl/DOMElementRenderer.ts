/*
 * Turns one element control into markup in a single pass: the opening tag, its attributes, then
 * the text and the child elements, which go back through the render manager. Classes and styles
 * are gathered in the writer while the attributes are read, and other attributes are written at
 * once. Each attribute passes a check that fits its name, and what fails is logged and dropped.
 */
import { encodeHTML } from "../../kit/encoders";
import { log } from "../../kit/log";
import { sanitizeHTML } from "../../kit/sanitize";
import { isSafeUrl } from "../../kit/urlSafety";
import type { RenderWriter } from "../rendering/RenderManager";
import { acceptsClass, acceptStyles } from "./dataStyles";
import type DOMAttribute from "./DOMAttribute";
import type DOMElement from "./DOMElement";

const TAG_NAME = /^[a-z][\w.:-]*$/i;
const ATTRIBUTE_NAME = /^[a-z_:][\w.:-]*$/i;
const VOID_TAG = /^(?:area|base|br|col|embed|hr|img|input|link|meta|param|source|track|wbr)$/i;
const ADDRESSES = new Set(["href", "xlink:href", "action", "formaction", "src", "data"]);
/** The tags that never run what their `src` names, which may therefore be a "data:" address. */
const MEDIA_TAG = /^(?:audio|img|input|source|track|video)$/i;

/** Writes a `DOMElement`. Names are checked and values are escaped, since all of them may come from data. */
const DOMElementRenderer = {
  render(rm: RenderWriter, element: DOMElement): void {
    const tag = chooseTag(element);
    rm.write(`<${tag}`).writeControlData(element);
    for (const attribute of element.getAttributes()) writeAttribute(rm, element, attribute);
    // Must follow the loop, which may still add classes and styles, and precede the ">" that
    // closes the opening tag.
    rm.writeClasses().writeStyles();

    // A void element has no content, so its text and child elements are not written.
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
  // For example, "h1" passes, while "1h" and "a b" become a span.
  if (TAG_NAME.test(tag)) return tag;
  log.error(`"${tag}" is not a valid tag name. A span is written instead.`, element);
  return "span";
}

function writeAttribute(rm: RenderWriter, element: DOMElement, attribute: DOMAttribute): void {
  const name = attribute.getName();
  const value = attribute.getValue();
  const key = name.toLowerCase();
  if (key === "class") {
    for (const name of value.split(" ").map((piece) => piece.trim())) {
      rm.addClass(acceptsClass(name, attribute._getData(), attribute) && encodeHTML(name));
    }
  } else if (key === "style") {
    for (const declaration of acceptStyles(value, attribute._getData(), attribute)) addStyle(rm, declaration);
  } else if (!ATTRIBUTE_NAME.test(name)) {
    log.error(`"${name}" is not a valid attribute name. The attribute is left out.`, element);
  } else if (runsScript(element.getTag(), key, attribute)) {
    log.error(`The attribute "${name}" would run script. It is left out.`, element);
  } else {
    // A browser parses srcdoc as a document after undoing the escaping, so escaping alone would
    // leave markup from data active.
    rm.writeAttributeEscaped(name, key === "srcdoc" && attribute._holdsData() ? sanitizeHTML(value) : value);
  }
}

/**
 * Tells whether an attribute must be left out because it would run script: an unsafe address, or an event handler made
 * of data.
 */
function runsScript(tag: string, key: string, attribute: DOMAttribute): boolean {
  // The key is in lower case, so "onClick" is caught too.
  if (key.startsWith("on")) return attribute._holdsData();
  if (key === "src" && MEDIA_TAG.test(tag)) return false;
  return ADDRESSES.has(key) && !isSafeUrl(attribute.getValue());
}

function addStyle(rm: RenderWriter, declaration: string): void {
  // acceptStyles drops declarations without a colon, so one is found here. Splitting at the first
  // keeps later ones in the value: "background: url(a:b)" gives "background" and "url(a:b)".
  const colon = declaration.indexOf(":");
  rm.addStyle(encodeHTML(declaration.slice(0, colon).trim()), encodeHTML(declaration.slice(colon + 1).trim()));
}

export default DOMElementRenderer;
