import { $ } from "../platform/dom";

function understands(property: string, ...values: string[]): boolean {
  const { style } = document.createElement("div");
  for (const value of values) style.setProperty(property, value);
  return style.length > 0;
}

function understandsAnyForm(property: string): boolean {
  return ["", "-webkit-", "-moz-"].some((prefix) => understands(prefix + property, "none"));
}

const flexBoxLayout = understands("display", "box", "-webkit-box", "-moz-box");
const newFlexBoxLayout = understands("display", "flex", "-webkit-flex");
const ie10FlexBoxLayout = understands("display", "-ms-flexbox");
const hasFlexBoxSupport = flexBoxLayout || newFlexBoxLayout || ie10FlexBoxLayout;

/** What the browser's style engine can do. The flags also stand on the DOM library's support record. */
export const support = {
  cssTransitions: understandsAnyForm("transition"),
  cssAnimations: understandsAnyForm("animation"),
  hasFlexBoxSupport,
  /** The 2009 syntax, `display: box`. */
  flexBoxLayout,
  /** The final syntax, `display: flex`. */
  newFlexBoxLayout,
  ie10FlexBoxLayout,
  /** The newest syntax that the browser understands needs its vendor prefix. */
  flexBoxPrefixed: hasFlexBoxSupport && !understands("display", "flex"),
  /** Set by the core: the page asks for old behaviour and the browser knows no flexible boxes. */
  useFlexBoxPolyfill: false,
};

Object.assign($.support, support);
