// The generator of the accessors' types shares this rule.

const PLURAL_ENDINGS: [plural: RegExp, singular: string][] = [
  [/(child)ren$/i, "$1"],
  [/ies$/, "y"],
  [/(ss|sh|ch|x)es$/, "$1"],
  [/([^s])s$/, "$1"],
];

/** Returns the singular of an English plural, for a setting that names none. */
export function guessSingular(name: string): string {
  const rule = PLURAL_ENDINGS.find(([plural]) => plural.test(name));
  return rule ? name.replace(...rule) : name;
}
