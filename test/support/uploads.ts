import type FileUploader from "../../src/unified/fileUploader/FileUploader";

export const UPLOAD_URL = "/services/upload";

/** A file that holds "<name> content", or that many bytes. */
export function file(name: string, { type = "", size = 0 } = {}): File {
  return new File([size ? new Uint8Array(size) : `${name} content`], name, { type });
}

/** Does what the browser does when the user has picked these files. */
export function choose({ oFileUpload: input }: Pick<FileUploader, "oFileUpload">, ...files: File[]): void {
  const transfer = new DataTransfer();
  for (const chosen of files) transfer.items.add(chosen);
  input!.files = transfer.files;
  input!.dispatchEvent(new Event("change"));
}

/** What the upload service says it received. */
export const received = (answer: unknown) =>
  JSON.parse(String(answer)) as { headers: Record<string, string>; body: string };
