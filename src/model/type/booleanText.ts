/** Besides "true" and "false", back ends write a flag as "X" or a blank. Any other text gives nothing. */
export function readBoolean(text: string): boolean | undefined {
  if (/^true$/i.test(text) || text === "X") return true;
  return /^(false| ?)$/i.test(text) ? false : undefined;
}
