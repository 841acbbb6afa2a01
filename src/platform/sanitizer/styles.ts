/** A URL as the browser writes it back. One with brackets or escapes is left for the check of functions to refuse. */
const URL_VALUE = /url\("([^"()\\]*)"\)/g;

/** Functions that only compute. `var()`, `attr()` and their kind could bring in a value that was never checked. */
// prettier-ignore
const PURE_FUNCTIONS = new Set(`
  rgb rgba hsl hsla hwb lab lch oklab oklch color color-mix calc min max clamp repeat minmax fit-content
  linear-gradient radial-gradient conic-gradient repeating-linear-gradient repeating-radial-gradient
  matrix translate translatex translatey scale scalex scaley rotate skew skewx skewy cubic-bezier steps
  blur brightness contrast drop-shadow grayscale invert opacity saturate sepia rect inset circle ellipse polygon
`.trim().split(/\s+/));

/** Properties that change how a text looks, but neither its place nor the room that it takes. */
const LOOKS =
  /^(?:color|background|font-(?:family|style|weight|variant)|white-space|text-(?:wrap|align|transform|decoration-(?:line|style|color))|(?:border|outline).*-color|border-image-(?:slice|width|repeat))/;
const DEFAULT_VALUE = /^(?:initial|auto|none|normal)$/;
const EDGE = /^(?:margin|padding|border)/;

/**
 * Returns whether an element with these declarations stays in its place, and whatever it shows stays on its lines. So
 * neither can lie over anything else.
 */
export function staysInPlace(style: CSSStyleDeclaration): boolean {
  return Array.from(style).every((property) => {
    const value = style.getPropertyValue(property);
    return LOOKS.test(property) || DEFAULT_VALUE.test(value) || (EDGE.test(property) && parseFloat(value) === 0);
  });
}

function isHarmless(property: string, value: string, allowsUrl: (url: string) => boolean): boolean {
  // The parts of a shorthand that holds a `var()` have no value to check.
  if (!value || value.includes("\\") || property.startsWith("--")) return false;
  // A fixed box leaves its container and can pose as part of the application.
  if (property === "position" && value === "fixed") return false;

  const urls = Array.from(value.matchAll(URL_VALUE), ([, url]) => url);
  const calls = value.replace(URL_VALUE, "").split("(").slice(0, -1);
  return urls.every(allowsUrl) && calls.every((before) => isPure(before.split(/[^\w-]/).at(-1)));
}

/** Returns whether a function of that name only computes. A bracket without a name only groups. */
function isPure(name = ""): boolean {
  return !name || PURE_FUNCTIONS.has(name.toLowerCase());
}

/** Returns the harmless declarations of a style attribute. The browser parses them, so the check sees what it applies. */
export function sanitizeStyle(declarations: string, allowsUrl: (url: string) => boolean): string {
  const { style } = document.createElement("span");
  style.cssText = declarations;
  for (const property of Array.from(style)) {
    if (!isHarmless(property, style.getPropertyValue(property), allowsUrl)) style.removeProperty(property);
  }
  return style.cssText;
}
