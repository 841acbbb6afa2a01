/** Brings texts into one form, so that an accented letter is the same text however it was typed. */
const UnicodeNormalizer = {
  /** Returns the composed form (NFC) of a text. */
  normalize(text: string): string {
    return text.normalize("NFC");
  },
};

export default UnicodeNormalizer;
