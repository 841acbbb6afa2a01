/** The parts of a text that white space separates. */
export const wordsOf = (text: string): string[] => text.trim().split(/\s+/);
