/** One flag per key of a table, in lower case. Only the flag that applies is present. */
export type Flags<Table> = { [Key in keyof Table & string as Lowercase<Key>]?: boolean };

export function flagOf<Table extends Record<string, string>>(table: Table, name: string | undefined): Flags<Table> {
  const matching = Object.keys(table).filter((key) => table[key] === name);
  return Object.fromEntries(matching.map((key) => [key.toLowerCase(), true])) as Flags<Table>;
}
