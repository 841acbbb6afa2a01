/** Legacy properties, without a vendor prefix, and their values. "<number>" and "<integer>" stand for the given value. */
export type LegacyDeclarations = Record<string, string>;

/** By standard property, then by standard value ("<number>" serves every number). Null: there is no equivalent. */
export type LegacySyntax = Record<string, Record<string, LegacyDeclarations | null> | null | undefined>;

/** The syntax of 2009, `display: box`. */
const spec0907: LegacySyntax = {
  display: {
    flex: { display: "box" },
    "inline-flex": { display: "inline-box" },
  },
  "flex-direction": {
    row: { "box-orient": "horizontal", "box-direction": "normal" },
    "row-reverse": { "box-orient": "horizontal", "box-direction": "reverse" },
    column: { "box-orient": "vertical", "box-direction": "normal" },
    "column-reverse": { "box-orient": "vertical", "box-direction": "reverse" },
  },
  "flex-wrap": {
    nowrap: { "box-lines": "single" },
    wrap: { "box-lines": "multiple" },
    "wrap-reverse": null,
  },
  "flex-flow": null,
  order: { "<number>": { "box-ordinal-group": "<integer>" } },
  "flex-grow": { "<number>": { "box-flex": "<number>" } },
  "flex-shrink": null,
  "flex-basis": null,
  flex: { "<grow> <shrink> <basis>": null },
  "justify-content": {
    "flex-start": { "box-pack": "start" },
    "flex-end": { "box-pack": "end" },
    center: { "box-pack": "center" },
    "space-between": { "box-pack": "justify" },
    "space-around": null,
  },
  "align-items": {
    "flex-start": { "box-align": "start" },
    "flex-end": { "box-align": "end" },
    center: { "box-align": "center" },
    baseline: { "box-align": "baseline" },
    stretch: { "box-align": "stretch" },
  },
  "align-self": null,
  "align-content": null,
};

/** The syntax of Internet Explorer 10, `display: -ms-flexbox`. */
const specie10: LegacySyntax = {
  display: {
    flex: { display: "flexbox" },
    "inline-flex": { display: "inline-flexbox" },
  },
  "flex-direction": {
    row: { "flex-direction": "row" },
    "row-reverse": { "flex-direction": "row-reverse" },
    column: { "flex-direction": "column" },
    "column-reverse": { "flex-direction": "column-reverse" },
  },
  "flex-wrap": {
    nowrap: { "flex-wrap": "none" },
    wrap: { "flex-wrap": "wrap" },
    "wrap-reverse": null,
  },
  "flex-flow": null,
  order: { "<number>": { "flex-order": "<integer>" } },
  "flex-grow": { "<number>": { "flex-positive": "<number>", "flex-preferred-size": "auto" } },
  "flex-shrink": { "<number>": { "flex-negative": "<number>" } },
  "flex-basis": { "<number>": { "flex-preferred-size": "<number>" } },
  flex: { "<grow> <shrink> <basis>": null },
  "justify-content": {
    "flex-start": { "flex-pack": "start" },
    "flex-end": { "flex-pack": "end" },
    center: { "flex-pack": "center" },
    "space-between": { "flex-pack": "justify" },
    "space-around": null,
  },
  "align-items": {
    "flex-start": { "flex-align": "start" },
    "flex-end": { "flex-align": "end" },
    center: { "flex-align": "center" },
    baseline: { "flex-align": "baseline" },
    stretch: { "flex-align": "stretch" },
  },
  "align-self": null,
  "align-content": null,
};

/** How the standard's flexible box properties are written in the two syntaxes that came before it. */
const FlexBoxCssPropertyMap = { spec0907, specie10 };

export default FlexBoxCssPropertyMap;
