/**
 * Splits file names at the last dot and chooses an icon by the extension, matched with its dot.
 */
export interface FileNameParts {
  name: string;
  /** The extension with its dot. */
  extension: string;
}

const EXTENSIONS_BY_ICON = {
  "attachment-photo": [".bmp", ".jpg", ".png"],
  "excel-attachment": [".csv", ".xls", ".xlsx"],
  "doc-attachment": [".doc", ".docx", ".odt"],
  "pdf-attachment": [".pdf"],
  "ppt-attachment": [".ppt", ".pptx"],
  "document-text": [".txt"],
};

/** What stands between two names in the value of an uploader. */
export const NAME_SEPARATOR = '" "';

/**
 * "a.tar.gz" gives "a.tar" and ".gz". A name without a dot keeps an empty extension.
 */
export function splitFileName(fileName: string): FileNameParts {
  const dot = fileName.lastIndexOf(".");
  return dot < 0 ? { name: fileName, extension: "" } : { name: fileName.slice(0, dot), extension: fileName.slice(dot) };
}

export function iconOf(fileName: string): string {
  const { extension } = splitFileName(fileName);
  // An extension that no entry lists, or an empty one, falls back to the document icon.
  const icon = Object.entries(EXTENSIONS_BY_ICON).find(([, extensions]) => extensions.includes(extension))?.[0];
  return `qel-icon://${icon ?? "document"}`;
}
