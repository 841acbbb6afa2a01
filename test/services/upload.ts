import type { IncomingMessage, ServerResponse } from "node:http";
import { text } from "node:stream/consumers";

/** Answers a post with what it received, as JSON. "/xml" answers with a document, "/fail" with 500, "/stall" never. */
export async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (request.url === "/stall") return;
  const body = await text(request);
  const isXml = request.url === "/xml";
  response.writeHead(request.url === "/fail" ? 500 : 200, {
    "Content-Type": isXml ? "application/xml" : "text/plain; charset=utf-8",
    "X-Stored": "yes: all",
  });
  response.end(isXml ? "<answer>stored</answer>" : JSON.stringify({ headers: request.headers, body }));
}
