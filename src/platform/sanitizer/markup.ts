import createPurifier from "dompurify";
import { html4 } from "./html4";
import { sanitizeStyle, staysInPlace } from "./styles";

/** Decides whether a URL stays. It is told what loading the URL does and how the content runs, in terms of `html4`. */
export type UrlPolicy = (url: string, effect?: number, loaderType?: number) => boolean;

/** What markup may refer to outside itself. */
export interface Policy {
  allowsUrl: UrlPolicy;
  /** Whether markup may give an element this id or name, or point at it. */
  allowsId(id: string): boolean;
  allowsClass(name: string): boolean;
}

const { atype, ATTRIBS, eflags, ELEMENTS, ltypes, LOADERTYPES, ueffects, URIEFFECTS } = html4;

const hasFlag = (element: string, flag: number) => Boolean((ELEMENTS[element] ?? 0) & flag);
const attributeNames = Object.keys(ATTRIBS).map((key) => key.split("::")[1]);
/** These hold an id, although the tables list them as plain text. */
const ID_REFERENCES = new Set(["contextmenu", "form", "list"]);

/** Returns the words of a value that pass the test, or undefined if none does. */
function keepWords(value: string, test: (word: string) => boolean): string | undefined {
  return value.match(/\S+/g)?.filter(test).join(" ") || undefined;
}

/** Returns the safe value of an attribute, or undefined if the attribute must go. */
function sanitizeAttribute(element: string, name: string, value: string, policy: Policy): string | undefined {
  const key = `${element}::${name}`;
  switch (ATTRIBS[key] ?? ATTRIBS[`*::${name}`]) {
    case undefined:
    case atype.SCRIPT:
      return undefined;
    case atype.STYLE:
      return (
        sanitizeStyle(value, (url) => policy.allowsUrl(url, ueffects.SAME_DOCUMENT, ltypes.SANDBOXED)) || undefined
      );
    case atype.URI:
      return policy.allowsUrl(value, URIEFFECTS[key], LOADERTYPES[key]) ? value : undefined;
    case atype.URI_FRAGMENT:
      return value.startsWith("#") ? value : undefined;
    case atype.CLASSES:
      return keepWords(value, policy.allowsClass);
    case atype.ID:
    case atype.IDREF:
    case atype.IDREFS:
    case atype.GLOBAL_NAME:
      return keepWords(value, policy.allowsId);
    default:
      return ID_REFERENCES.has(name) ? keepWords(value, policy.allowsId) : value;
  }
}

function applyContentModel(node: Node): void {
  if (!(node instanceof Element)) return;
  // Browsers no longer know all void elements, and parse what follows such a one as its content.
  if (hasFlag(node.localName, eflags.EMPTY)) while (node.lastChild) node.after(node.lastChild);
  // Raw text is written out unescaped. The engine would drop the whole element for text that looks like markup.
  if (hasFlag(node.localName, eflags.CDATA) && node.textContent.includes("<")) node.replaceChildren();
}

/** Whatever lies in such a box is seen and can be pressed only inside it, even with a fixed position. */
const BOX_STYLE = "contain: paint;";

const hasBox = ({ childNodes: [root, ...others] }: Element) =>
  others.length === 0 && root instanceof HTMLDivElement && root.getAttribute("style") === BOX_STYLE;

/** Puts the content into a box of its own if its styles could lay it over the page around it. */
function confine(body: Element): void {
  const styled = body.querySelectorAll<HTMLElement>("[style]");
  if (hasBox(body) || Array.from(styled).every(({ style }) => staysInPlace(style))) return;
  const box = document.createElement("div");
  box.setAttribute("style", BOX_STYLE);
  box.append(...body.childNodes);
  body.append(box);
}

/**
 * Creates a function that strips markup down to what `html4` allows. Other elements lose their tags, and their content
 * too where that is not meant to be read, as in a script. What is left stays within a box of its own.
 */
export function createSanitizer(policy: Policy): (html: string) => string {
  const purifier = createPurifier(window);
  const config = {
    RETURN_DOM: true as const,
    ALLOWED_TAGS: Object.keys(ELEMENTS).filter((element) => !hasFlag(element, eflags.UNSAFE)),
    ALLOWED_ATTR: attributeNames,
    // Its value is a whole document, scripts included.
    FORBID_ATTR: ["srcdoc"],
    ALLOW_ARIA_ATTR: false,
    ALLOW_DATA_ATTR: false,
    // Which values are URLs is for the tables to say, and which URLs stay for the policy.
    ADD_URI_SAFE_ATTR: attributeNames,
  };
  purifier.addHook("beforeSanitizeElements", applyContentModel);
  purifier.addHook("uponSanitizeAttribute", (element, attribute) => {
    const value = sanitizeAttribute(element.localName, attribute.attrName, attribute.attrValue, policy);
    if (value === undefined) attribute.keepAttr = false;
    else attribute.attrValue = value;
  });
  return (html) => {
    // Once the body is open, no tag can take its place.
    const body = purifier.sanitize(`<body>${html}`, config);
    if (body) confine(body);
    return body?.innerHTML ?? "";
  };
}

// Applications can read the tables under their global name.
Object.assign(window, { html4 });
