export interface TextRequest {
  url: string;
  headers?: Record<string, string>;
  /** The HTTP method; "GET" by default. */
  type?: string;
  /** The request body. */
  data?: string;
  /** Takes the place of the type that the server names. */
  mimeType?: string;
}

export function send(request: XMLHttpRequest, options: TextRequest, async: boolean): void {
  const { url, type = "GET", headers = {}, data, mimeType } = options;
  request.open(type, url, async);
  if (mimeType) request.overrideMimeType(mimeType);
  for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
  request.send(data);
}

/** Returns what has arrived. Throws for a network failure and for an error status. */
export function textOf({ status, statusText, responseText }: XMLHttpRequest): string {
  // A web view serves the files packaged with an app without a status.
  const succeeded = status === 0 ? responseText !== "" : status >= 200 && status < 300;
  if (!succeeded) throw new Error(status === 0 ? "network error" : `${status} ${statusText}`.trim());
  return responseText;
}

/** Fetches a text synchronously. Throws for a network failure and for an error status. */
export function fetchTextSync(options: TextRequest): string {
  const request = new XMLHttpRequest();
  send(request, options, false);
  return textOf(request);
}

export async function fetchText(options: TextRequest): Promise<string> {
  const request = new XMLHttpRequest();
  await new Promise<void>((resolve) => {
    request.onreadystatechange = () => request.readyState === 4 && resolve();
    send(request, options, true);
  });
  return textOf(request);
}
