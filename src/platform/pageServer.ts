import { getHeader, writeHeaderLines } from "./odata/headers";

/** A request of the page. Header names are in lower case. */
export interface PageRequest {
  method: string;
  url: URL;
  headers: Record<string, string>;
  body: string;
}

export interface PageResponse {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  body: string;
}

export type Responder = (request: PageRequest) => PageResponse;

interface Route {
  root: URL;
  respond: Responder;
}

type OpenArguments = [method: string, url: string | URL, async?: boolean, user?: string | null, secret?: string | null];

/** The longest root first, and of equal ones the latest. */
let routes: Route[] = [];
let unwrappers: (() => void)[] = [];

/** Gives a request object that was taken over its own behaviour back. */
const releasers = new WeakMap<XMLHttpRequest, () => void>();

/**
 * Answers the page's requests below a root, which ends in a slash, inside the page. All others reach the network as
 * before. The returned function ends that; requests that are under way still get their answers.
 */
export function serveInPage(root: URL, respond: Responder): () => void {
  const route = { root, respond };
  if (routes.length === 0) unwrappers = [wrapOpen(), wrapFetch()];
  routes = [route, ...routes].sort((a, b) => b.root.pathname.length - a.root.pathname.length);

  return () => {
    routes = routes.filter((other) => other !== route);
    if (routes.length === 0) for (const unwrap of unwrappers.splice(0)) unwrap();
  };
}

function findRoute(address: string | URL): { url: URL; respond: Responder } | undefined {
  let url: URL;
  try {
    url = new URL(address, document.baseURI);
  } catch {
    return undefined;
  }
  const route = routes.find(({ root }) => root.origin === url.origin && `${url.pathname}/`.startsWith(root.pathname));
  return route && { url, respond: route.respond };
}

/** Installs a wrapper and returns the function that removes it, unless somebody else has wrapped it in turn. */
function replace<Owner, Name extends keyof Owner>(owner: Owner, name: Name, wrapper: Owner[Name]): () => void {
  const original = owner[name];
  owner[name] = wrapper;
  return () => {
    if (owner[name] === wrapper) owner[name] = original;
  };
}

function wrapFetch(): () => void {
  const { fetch } = window;
  return replace(window, "fetch", async (input, options) => {
    const route = findRoute(input instanceof Request ? input.url : input);
    if (!route) return fetch(input, options);

    const request = new Request(input, options);
    const headers = Object.fromEntries(request.headers);
    const { body, ...head } = route.respond({
      method: request.method,
      url: route.url,
      headers,
      body: await request.text(),
    });
    return new Response(body || null, head);
  });
}

function wrapOpen(): () => void {
  const { open } = XMLHttpRequest.prototype;
  return replace(XMLHttpRequest.prototype, "open", function (this: XMLHttpRequest, ...args: OpenArguments) {
    const [method, address, async] = args;
    releasers.get(this)?.();
    const route = findRoute(address);
    if (route) takeOver(this, method.toUpperCase(), route.url, async !== false, route.respond);
    Reflect.apply(open, this, args);
  });
}

/** Answers a request inside the page. The object is opened but never sent; members of its own cover its class's. */
function takeOver(xhr: XMLHttpRequest, method: string, url: URL, async: boolean, respond: Responder): void {
  const headers = new Headers();
  const covered = new Set<string>();
  let timer: number | undefined;

  function cover(members: Partial<XMLHttpRequest>): void {
    for (const [name, value] of Object.entries(members)) {
      Object.defineProperty(xhr, name, { value, configurable: true, writable: true });
      covered.add(name);
    }
  }

  function end(outcome: "load" | "abort"): void {
    clearTimeout(timer);
    timer = undefined;
    cover({ readyState: XMLHttpRequest.DONE });
    xhr.dispatchEvent(new Event("readystatechange"));
    for (const type of [outcome, "loadend"]) xhr.dispatchEvent(new ProgressEvent(type));
  }

  cover({
    setRequestHeader(name, value) {
      XMLHttpRequest.prototype.setRequestHeader.call(xhr, name, value);
      headers.append(name, value);
    },
    send(body) {
      const response = respond({ method, url, headers: Object.fromEntries(headers), body: String(body ?? "") });
      const deliver = () => {
        cover(describeResponse(response, url, xhr.responseType));
        end("load");
      };
      if (!async) return deliver();
      timer = window.setTimeout(deliver);
      xhr.dispatchEvent(new ProgressEvent("loadstart"));
    },
    abort() {
      if (timer !== undefined) end("abort");
    },
  });

  releasers.set(xhr, () => {
    clearTimeout(timer);
    for (const name of covered) Reflect.deleteProperty(xhr, name);
    releasers.delete(xhr);
  });
}

function describeResponse(response: PageResponse, url: URL, type: XMLHttpRequestResponseType): Partial<XMLHttpRequest> {
  const { status, statusText, body } = response;
  const headers = Object.fromEntries(new Headers(response.headers));
  const isXml = /\bxml\b/.test(headers["content-type"] ?? "");
  const responseXML = isXml ? new DOMParser().parseFromString(body, "application/xml") : null;
  return {
    status,
    statusText,
    responseURL: url.href,
    responseText: body,
    responseXML,
    response: type === "document" ? responseXML : convertBody(body, type),
    getResponseHeader: (name) => getHeader(headers, name) ?? null,
    getAllResponseHeaders: () => writeHeaderLines(headers),
  };
}

function convertBody(body: string, type: XMLHttpRequestResponseType): unknown {
  if (type === "blob") return new Blob([body]);
  if (type === "arraybuffer") return new TextEncoder().encode(body).buffer;
  if (type !== "json") return body;
  try {
    return JSON.parse(body);
  } catch {
    return null;
  }
}
