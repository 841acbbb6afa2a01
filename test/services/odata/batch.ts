/*
 * Takes the multipart text of a batch request apart into single requests, and puts their answers
 * together as multipart text again. Reading goes from the parts of the batch to the HTTP message
 * in each, and one level deeper for a change set, which is itself a multipart. Writing mirrors
 * this nesting: a list of answers becomes an inner multipart, a lone answer a part of its own,
 * both in the order given.
 */
import type { Answer, Received } from "./protocol";

type Headers = Record<string, string>;

const REASONS: Record<number, string> = {
  200: "OK",
  201: "Created",
  204: "No Content",
  400: "Bad Request",
  403: "Forbidden",
  404: "Not Found",
  412: "Precondition Failed",
  428: "Precondition Required",
  500: "Internal Server Error",
  503: "Service Unavailable",
};

/** As strict as a service may be: lines end in CRLF, and a blank line follows the headers. */
function cutHead(text: string): { lines: string[]; headers: Headers; body: string } {
  const end = text.indexOf("\r\n\r\n");
  if (end < 0) throw new Error("No blank line after the headers");
  const lines = text.slice(0, end).split("\r\n");
  const pairs = lines.map((line) => /^([\w-]+): (.*)$/.exec(line)).filter((pair) => pair !== null);
  const headers = Object.fromEntries(pairs.map(([, name, value]) => [name.toLowerCase(), value]));
  return { lines, headers, body: text.slice(end + 4) };
}

function cutParts({ headers, body }: { headers: Headers; body: string }) {
  // The line break before a delimiter belongs to the delimiter, so one is put before the body to
  // let the first delimiter match like the others. A body with one part thus splits into three
  // pieces: the empty preamble, the part, and the "--" that closes the whole.
  const pieces = `\r\n${body}`.split(`\r\n--${headers["content-type"].split("boundary=")[1]}`);
  if (!pieces.at(-1)?.startsWith("--")) throw new Error("No closing delimiter");
  return pieces.slice(1, -1).map((piece) => cutHead(piece.slice(2)));
}

function readRequest(part: { body: string }): Received {
  const { lines, headers, body } = cutHead(part.body);
  const [method, url, version] = lines[0].split(" ");
  if (version !== "HTTP/1.1") throw new Error(`Invalid request line ${lines[0]}`);
  // A Blob measures UTF-8 bytes, as Content-Length does: "é" is one character but counts 2. A
  // missing header stands for 0, so a body without it is refused.
  if (Number(headers["content-length"] ?? 0) !== new Blob([body]).size) throw new Error("Wrong content length");
  return { method, url, headers, body };
}

export function readParts(batch: Received): (Received | Received[])[] {
  return cutParts(batch).map((part) =>
    part.headers["content-type"] === "application/http" ? readRequest(part) : cutParts(part).map(readRequest),
  );
}

function join(boundary: string, parts: string[]): string {
  return `${parts.map((part) => `--${boundary}\r\n${part}\r\n`).join("")}--${boundary}--\r\n`;
}

function writePart(answer: Answer | Answer[]): string {
  if (Array.isArray(answer)) {
    return `Content-Type: multipart/mixed; boundary=changes\r\n\r\n${join("changes", answer.map(writePart))}`;
  }
  const headers = Object.entries(answer.headers).map(([name, value]) => `${name}: ${value}`);
  const head = [`HTTP/1.1 ${answer.status} ${REASONS[answer.status] ?? "Other"}`, ...headers].join("\r\n");
  return `Content-Type: application/http\r\nContent-Transfer-Encoding: binary\r\n\r\n${head}\r\n\r\n${answer.body}`;
}

export function answerBatch(answers: (Answer | Answer[])[]): Answer {
  const headers = { "Content-Type": "multipart/mixed; boundary=answers" };
  return { status: 202, headers, body: join("answers", answers.map(writePart)) };
}
