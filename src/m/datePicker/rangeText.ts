/** Cuts a text into the texts of its dates. The delimiter may also occur inside them, as "-" does in "05-01-2015". */
export function splitRange(text: string, delimiter: string): string[] {
  if (!delimiter) return [text];
  const atDelimiter = text.split(delimiter);
  if (atDelimiter.length === 2) return [atDelimiter[0].replace(/ $/, ""), atDelimiter[1].replace(/^ /, "")];

  const atSpacedDelimiter = text.split(` ${delimiter} `);
  const atSpaces = text.split(" ");
  return atSpacedDelimiter.length < 2 && atSpaces.length === 2 ? atSpaces : atSpacedDelimiter;
}

export function joinRange(first: string, second: string, delimiter: string): string {
  return first && second && delimiter ? `${first} ${delimiter} ${second}` : first;
}

/** Returns what stands between the dates in a pattern such as "{0} – {1}". */
export function delimiterOf(intervalPattern: string): string {
  const between = intervalPattern.slice(intervalPattern.indexOf("{0}") + "{0}".length, intervalPattern.indexOf("{1}"));
  return between.length > 1 ? between.replace(/^ | $/g, "") : between;
}
