import type { IncomingMessage, ServerResponse } from "node:http";
import { text } from "node:stream/consumers";

const posted = new Map<string, string>();

/**
 * Keeps what is posted to a path and answers a GET with that, or else with the query's `body` and `status`. Names the type of
 * what it gets.
 */
export async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname, searchParams } = new URL(request.url!, "http://localhost");
  if (request.method === "POST") posted.set(pathname, await text(request));
  response.writeHead(Number(searchParams.get("status") ?? 200), {
    "x-csrf-token": "issued-secret",
    "x-received-type": request.headers["content-type"] ?? "none",
  });
  response.end(posted.get(pathname) ?? searchParams.get("body"));
}
