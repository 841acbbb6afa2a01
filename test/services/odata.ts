/*
 * Hosts OData services for tests, each under its own id, the first part of the path. Posts to
 * "~command" start, steer and stop a service; other requests go to the one with that id, or get a
 * 410. A fault can delay an answer or cut it short.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { text } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import type { Command, Logged } from "./odata/protocol";
import { Service } from "./odata/service";

const services = new Map<string, Service>();

export async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
  // "/a1/Items?$top=2" gives the id "a1" and the url "Items?$top=2".
  const [, id, url] = /^\/([^/]+)\/?(.*)$/s.exec(request.url ?? "") ?? [];
  const body = await text(request);
  if (url === "~command") {
    const command = JSON.parse(body) as Command;
    const root = `http://${request.headers.host}/services/odata/${id}/`;
    if (command.name === "start") services.set(id, new Service(root, command.options));
    response.end(JSON.stringify(services.get(id)?.obey(command) ?? null));
    // Removed only after obeying, so that the stop command still gets its answer.
    if (command.name === "stop") services.delete(id);
    return;
  }

  const service = services.get(id);
  const headers = request.headers as Record<string, string>;
  if (service) await serve(service, { method: request.method ?? "GET", url, headers, body }, response);
  else response.writeHead(410).end();
}

async function serve(service: Service, request: Logged, response: ServerResponse): Promise<void> {
  const { answer, fault } = service.carryOut(request);
  if (typeof fault?.delay === "number") await wait(fault.delay);
  else if (fault?.delay) await service.released();

  response.writeHead(answer.status, { "Cache-Control": "no-store", ...answer.headers });
  const sent = fault?.cut ? answer.body.slice(0, answer.body.length / 2) : answer.body;
  // Destroyed only once the half is written; other cuts end the response normally.
  if (fault?.cut === "connection") response.write(sent, () => response.destroy());
  else response.end(sent);
}
