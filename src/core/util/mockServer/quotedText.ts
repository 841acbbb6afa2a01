/** Blanks out the content of quoted literals, so that nothing in them passes for syntax. */
export function maskLiterals(text: string): string {
  return text.replace(/'[^']*'/g, (literal) => `'${"_".repeat(literal.length - 2)}'`);
}

/** Matches a pattern outside quoted literals and returns its groups. The pattern needs the flag "d". */
export function matchOutsideLiterals(text: string, pattern: RegExp): string[] | undefined {
  const ranges = pattern.exec(maskLiterals(text))?.indices?.slice(1);
  return ranges?.map((range = [0, 0]) => text.slice(...range));
}

/** Splits a text at the separators outside quoted literals. The separator needs the flag "g". */
export function splitOutsideLiterals(text: string, separator: RegExp): string[] {
  const pieces: string[] = [];
  let start = 0;
  for (const { 0: found, index } of maskLiterals(text).matchAll(separator)) {
    pieces.push(text.slice(start, index));
    start = index + found.length;
  }
  return [...pieces, text.slice(start)];
}

/** Returns the text of a quoted literal, in which two quotes stand for one. Returns nothing for any other text. */
export function unquote(literal: string): string | undefined {
  return /^'(.*)'$/s.exec(literal)?.[1].replaceAll("''", "'");
}
