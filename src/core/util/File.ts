import { isExplorerBefore } from "../../kit/oldBrowsers";

declare global {
  interface Navigator {
    msSaveOrOpenBlob?(blob: Blob, fileName: string): boolean;
  }
}

const BYTE_ORDER_MARK = "\ufeff";
/** A save dialog that fails sooner than this was never shown to the user. */
const REFUSAL_MS = 10;

/** Saves the blob through a download link. Returns false if the browser has no such links. */
function downloadByLink(blob: Blob, fileName: string): boolean {
  const link = document.createElement("a");
  if (!("download" in link)) return false;

  link.setAttribute("download", fileName);
  link.setAttribute("href", (window.URL ?? window.webkitURL).createObjectURL(blob));
  link.setAttribute("style", "display:none");
  document.body.append(link);
  link.click();
  link.remove();
  return true;
}

/** Encodes a text as Base64: one byte per character if all fit into one, and otherwise as UTF-8. */
function toBase64(text: string): string {
  if (!/[\u0100-\uffff]/.test(text)) return btoa(text);
  return btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(""));
}

/** Saves a text through a hidden frame. If the system refuses the extension, tries again with ".txt". */
function saveOnOldInternetExplorer(data: string, fileName: string, mimeType: string, charset?: string): void {
  const frame = document.createElement("iframe");
  frame.setAttribute("style", "display:none");
  document.body.append(frame);

  const page = frame.contentWindow!.document;
  page.open(mimeType, "replace");
  if (charset) Reflect.set(page, "charset", charset);
  page.write(data);
  page.close();

  const start = Date.now();
  const saved = page.execCommand("SaveAs", false, fileName);
  if (!saved && Date.now() - start < REFUSAL_MS) page.execCommand("SaveAs", false, `${fileName}.txt`);
  frame.remove();
}

const File = {
  /** Hands a text to the user as a file, by the best means that the browser has. The extension comes without its dot. */
  save(data: string, name: string, extension: string, mimeType: string, charset?: string): void {
    const fileName = `${name}.${extension}`;
    // Spreadsheet programs recognise UTF-8 only by this mark.
    const content = charset === "utf-8" && extension === "csv" ? BYTE_ORDER_MARK + data : data;

    if (window.Blob) {
      const type = `data:${mimeType}${charset ? `;charset=${charset}` : ""}`;
      const blob = new Blob([content], { type });
      if (navigator.msSaveOrOpenBlob) navigator.msSaveOrOpenBlob(blob, fileName);
      else if (!downloadByLink(blob, fileName)) window.open(`${type};base64,${toBase64(data)}`);
    } else if (isExplorerBefore(10)) {
      saveOnOldInternetExplorer(content, fileName, mimeType, charset);
    }
  },
};

export default File;
