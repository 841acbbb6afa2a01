import type { IncomingMessage, ServerResponse } from "node:http";
import { buildComponentPreload } from "../../tools/componentPreload";
import { inRoot } from "../../tools/files";

/** Serves the preload bundle of the sample component "demo.<name>" below "/<name>/", and none of its single files. */
export function handle(request: IncomingMessage, response: ServerResponse): void {
  const name = /^\/(\w+)\/Component-preload\.js$/.exec(request.url ?? "")?.[1];
  response.writeHead(name ? 200 : 404, { "Content-Type": "text/javascript" });
  response.end(name && buildComponentPreload(`demo.${name}`, inRoot(`src/core/component/fixtures/${name}`)));
}
