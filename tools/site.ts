import { existsSync } from "node:fs";
import type { IncomingMessage, RequestListener, ServerResponse } from "node:http";
import sirv from "sirv";
import { inRoot, WWW } from "./files.ts";

const PAGES = "/pages/";
const TRANSLATION = /_[a-z]{2,3}(_\w+)?\.properties$/;

/**
 * Texts need no file of their own for each language. Where there is none, an empty answer keeps the browser from printing an
 * error.
 */
function answerMissing({ url }: IncomingMessage, response: ServerResponse): void {
  const { pathname } = new URL(`http://localhost${url}`);
  response.writeHead(TRANSLATION.test(pathname) ? 200 : 404, { "Content-Type": "text/plain" }).end();
}

/** Serves a build at the root, and the project's `pages/` folder, which no build touches, at /pages/. */
export function serveSite(build = WWW): RequestListener {
  const serveBuild = sirv(build, { dev: true, dotfiles: true, onNoMatch: answerMissing });
  const servePages = sirv(inRoot(PAGES), { dev: true, onNoMatch: answerMissing });

  return (request, response) => {
    const { pathname, search } = new URL(`http://localhost/${request.url?.slice(1)}`);
    if (!pathname.startsWith(PAGES)) return serveBuild(request, response);

    // Without the slash, a folder's page would look for its files one level too high.
    if (!pathname.endsWith("/") && existsSync(inRoot(`${pathname}/index.html`))) {
      return void response.writeHead(302, { Location: `${pathname}/${search}` }).end();
    }
    request.url = pathname.slice(PAGES.length - 1);
    servePages(request, response);
  };
}
