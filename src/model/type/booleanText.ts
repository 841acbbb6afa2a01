/**
 * Reads "true" and "false", and the "X" and blank with which back ends write a flag. Any other text gives undefined.
 */
export function readBoolean(text: string): boolean | undefined {
  if (/^true$/i.test(text) || text === "X") return true;
  return /^(false| ?)$/i.test(text) ? false : undefined;
}
