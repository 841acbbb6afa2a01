/** Brings texts into one form, so that an accented letter is the same text however it was typed. */
const UnicodeNormalizer = {
  /** The composed form (NFC) of a text. */
  normalize(text: string): string {
    return text.normalize("NFC");
  },
};

export default UnicodeNormalizer;
