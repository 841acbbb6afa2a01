/** Splits a text at white space. */
export const wordsOf = (text: string): string[] => text.trim().split(/\s+/);
