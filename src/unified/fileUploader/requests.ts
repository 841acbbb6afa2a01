/*
 * Builds and sends the uploader's POST requests by script. A caller opens a request, which sets
 * the configured headers, pairs it with a single file or a multipart body, and hands both to
 * `send`. That reports progress, abort and completion as uploader events and then calls `proceed`,
 * with which a caller can start the next file.
 */
import Device from "../../kit/Device";
import { dataField, fileFieldName, type Pair, pairOf } from "./fields";
import type FileUploader from "./FileUploader";

export interface UploadRequest {
  xhr: XMLHttpRequest;
  /** Every header that was set, in order. All events of the request get this same list. */
  requestHeaders: Pair[];
}

export type UploadBody = File | FormData;

export function openRequest(uploader: FileUploader): UploadRequest {
  const request = { xhr: new XMLHttpRequest(), requestHeaders: [] };
  // Must come before the headers, since `setRequestHeader` throws on a request that is not open.
  request.xhr.open("POST", uploader.getUploadUrl(), true);
  for (const header of uploader.getHeaderParameters()) setHeader(request, pairOf(header));
  return request;
}

export function multipartBody(uploader: FileUploader, files: File[]): FormData {
  const body = new FormData();
  // Several files repeat the same field name, one part each.
  for (const file of files) body.append(fileFieldName(uploader), file);
  body.append("_charset_", "UTF-8");
  for (const { name, value } of [dataField(uploader), ...uploader.getParameters().map(pairOf)]) {
    body.append(name, value);
  }
  return body;
}

/** Sends one body and reports on it through the uploader's events. `proceed` runs after `uploadComplete`. */
export function send(uploader: FileUploader, request: UploadRequest, body: UploadBody, proceed: () => void): void {
  const { xhr, requestHeaders } = request;
  // A `File` has a name and a `FormData` has none, so events of a multipart request carry an
  // undefined `fileName`.
  const about = { fileName: "name" in body ? body.name : undefined, requestHeaders };
  declareTypeOnExplorer(request, body);

  xhr.upload.addEventListener("progress", ({ lengthComputable, loaded, total }) => {
    uploader.fireUploadProgress({ lengthComputable: Boolean(lengthComputable), loaded, total, ...about });
  });
  xhr.upload.addEventListener("abort", () => uploader.fireUploadAborted({ ...about }));
  xhr.onreadystatechange = () => {
    uploader._bUploading = false;
    // State 4 is also reached after a network failure or an abort, so `uploadComplete` does not
    // mean success; listeners have to look at the status.
    if (xhr.readyState !== 4) return;
    try {
      uploader.fireUploadComplete({ ...about, ...readResponse(xhr) });
    } finally {
      // A listener's error must not cost the files that wait.
      proceed();
    }
  };
  xhr.send(body);
}

function setHeader({ xhr, requestHeaders }: UploadRequest, header: Pair): void {
  // Throws on an invalid name before the list grows, so the list holds just the headers that were
  // accepted.
  xhr.setRequestHeader(header.name, header.value);
  requestHeaders.push(header);
}

function declareTypeOnExplorer(request: UploadRequest, body: UploadBody): void {
  // A `FormData` has no `type`, so it is passed over and the browser adds the multipart type with
  // its boundary.
  if (Device.browser.msie && "type" in body && body.type) {
    setHeader(request, { name: "Content-Type", value: body.type });
  }
}

function readResponse(xhr: XMLHttpRequest) {
  return {
    headers: parseHeaders(xhr.getAllResponseHeaders()),
    response: xhr.responseXML?.documentElement.textContent ?? undefined,
    responseRaw: xhr.response as string,
    readyStateXHR: xhr.readyState,
    status: xhr.status,
  };
}

function parseHeaders(text: string): Record<string, string> {
  // The header text ends with a line break, which would otherwise leave an empty last entry.
  const lines = text.split("\r\n").filter(Boolean);
  return Object.fromEntries(
    lines.map((line) => {
      // A value may contain the separator: "x-stored: yes: all" splits into three pieces, and
      // joining the last two restores "yes: all".
      const [name, ...value] = line.split(": ");
      return [name, value.join(": ")];
    }),
  );
}
