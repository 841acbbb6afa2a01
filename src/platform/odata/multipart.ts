import { getHeader, getMediaType, type HeaderMap, readHeaderLines, writeHeaderLines } from "./headers";

/** Headers and a body: a whole message, or one part of a multipart body. */
export interface MimeEntity {
  headers: Record<string, string>;
  body: string;
}

/** A request or a response inside a batch; only the start line tells which. */
export interface HttpMessage extends MimeEntity {
  startLine: string;
}

/** A message on its own, or the messages of a change set. */
export type BatchItem = HttpMessage | HttpMessage[];

const HTTP_PART = { "Content-Type": "application/http", "Content-Transfer-Encoding": "binary" };

/** Splits the body of a `$batch` request or answer. Throws when it is malformed or incomplete. */
export function readBatch(batch: MimeEntity): BatchItem[] {
  return readParts(batch).map((part) => (isMultipart(part) ? readParts(part).map(readMessage) : readMessage(part)));
}

/** Writes the body and content type of a `$batch` request or answer. Throws for a line break in a line of a message. */
export function writeBatch(items: readonly BatchItem[]): MimeEntity {
  const parts = items.map((item) =>
    Array.isArray(item) ? writeParts(item.map(writeMessage), "changeset") : writeMessage(item),
  );
  return writeParts(parts, "batch");
}

function isMultipart({ headers }: MimeEntity): boolean {
  return getMediaType(headers) === "multipart/mixed";
}

function readParts(entity: MimeEntity): MimeEntity[] {
  const match = /;\s*boundary=(?:"([^"]+)"|([^\s;]+))/i.exec(getHeader(entity.headers, "Content-Type") ?? "");
  if (!match || !isMultipart(entity)) throw new Error("Not a multipart body");

  const boundary = (match[1] ?? match[2]).replace(/\W/g, "\\$&");
  const delimiter = new RegExp(`(?:^|\\r?\\n)--${boundary}(--)?[ \\t]*(?=\\r?\\n|$)`, "g");
  const parts: MimeEntity[] = [];
  let start: number | undefined;
  for (const { 0: line, 1: isLast, index } of entity.body.matchAll(delimiter)) {
    if (start !== undefined) parts.push(readEntity(entity.body.slice(start, index)));
    if (isLast) return parts;
    start = index + line.length;
  }
  throw new Error("Incomplete multipart body");
}

/**
 * Splits a part into headers and body. The text begins with the preceding line break, so it may have no headers at all.
 */
function readEntity(text: string): MimeEntity {
  const gap = /\r?\n\r?\n/.exec(text);
  return {
    headers: readHeaderLines(text.slice(0, gap?.index)),
    body: gap ? text.slice(gap.index + gap[0].length) : "",
  };
}

function readMessage({ body }: MimeEntity): HttpMessage {
  const text = body.trimStart();
  const [startLine] = text.split(/\r?\n/, 1);
  return { startLine, ...readEntity(text.slice(startLine.length)) };
}

function writeParts(parts: readonly MimeEntity[], prefix: string): MimeEntity {
  // Unguessable, so that no content can end its own part.
  const boundary = `${prefix}_${crypto.getRandomValues(new Uint32Array(4)).join("-")}`;
  const texts = parts.map(({ headers, body }) => `--${boundary}\r\n${writeEntity(headers, body)}\r\n`);
  return {
    headers: { "Content-Type": `multipart/mixed; boundary=${boundary}` },
    body: `${texts.join("")}--${boundary}--\r\n`,
  };
}

function writeEntity(headers: HeaderMap, body: string): string {
  return `${writeHeaderLines(headers)}\r\n${body}`;
}

function writeMessage({ startLine, headers, body }: HttpMessage): MimeEntity {
  if (/[\r\n]/.test(startLine)) throw new Error("Line break in the first line of a batch part");
  const length = body ? String(new TextEncoder().encode(body).length) : undefined;
  return { headers: HTTP_PART, body: `${startLine}\r\n${writeEntity({ ...headers, "Content-Length": length }, body)}` };
}
