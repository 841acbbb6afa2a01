import { encodeHTML } from "../../kit/encoders";
import { log } from "../../kit/log";
import { isSafeUrl } from "../../kit/urlSafety";
import type { RenderWriter } from "../rendering/RenderManager";
import type DOMElement from "./DOMElement";

const TAG_NAME = /^[a-z][\w.:-]*$/i;
const ATTRIBUTE_NAME = /^[a-z_:][\w.:-]*$/i;
const VOID_TAG = /^(?:area|base|br|col|embed|hr|img|input|link|meta|param|source|track|wbr)$/i;
const LINK_TARGETS = new Set(["href", "xlink:href", "action", "formaction"]);

/** Everything that it writes may be bound to data, so names are checked and values are escaped. */
const DOMElementRenderer = {
  render(rm: RenderWriter, element: DOMElement): void {
    const tag = chooseTag(element);
    rm.write(`<${tag}`).writeControlData(element);
    for (const attribute of element.getAttributes()) {
      writeAttribute(rm, element, attribute.getName(), attribute.getValue());
    }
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

function writeAttribute(rm: RenderWriter, element: DOMElement, name: string, value: string): void {
  const key = name.toLowerCase();
  if (key === "class") {
    for (const piece of value.split(" ")) rm.addClass(encodeHTML(piece.trim()));
  } else if (key === "style") {
    for (const piece of value.split(";")) addStyle(rm, piece);
  } else if (!ATTRIBUTE_NAME.test(name)) {
    log.error(`"${name}" is not a valid attribute name. The attribute is left out.`, element);
  } else if (LINK_TARGETS.has(key) && !isSafeUrl(value)) {
    log.error(`The attribute "${name}" would run script. It is left out.`, element);
  } else {
    rm.writeAttributeEscaped(name, value);
  }
}

function addStyle(rm: RenderWriter, declaration: string): void {
  const colon = declaration.indexOf(":");
  if (colon < 0) return;
  rm.addStyle(encodeHTML(declaration.slice(0, colon).trim()), encodeHTML(declaration.slice(colon + 1).trim()));
}

export default DOMElementRenderer;
