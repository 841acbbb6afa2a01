// How accessors are named. The generator of their types shares these rules.

const PLURAL_ENDINGS: [plural: RegExp, singular: string][] = [
  [/(child)ren$/i, "$1"],
  [/ies$/, "y"],
  [/(ss|sh|ch|x)es$/, "$1"],
  [/([^s])s$/, "$1"],
];

export function capitalize(name: string): string {
  return name.charAt(0).toUpperCase() + name.slice(1);
}

/** The singular of an English plural, for a setting that names none. */
export function guessSingular(name: string): string {
  const rule = PLURAL_ENDINGS.find(([plural]) => plural.test(name));
  return rule ? name.replace(...rule) : name;
}
