import { isSafeUrl } from "./urlSafety";

/** An empty part stands for any. */
interface Entry {
  protocol: string;
  host: string;
  port: string;
  path: string;
}

const ORDINARY_PROTOCOLS = new Set(["http", "https", "ftp", "mailto", "tel", "sms"]);
const DEFAULT_PORTS = new Map([
  ["http", "80"],
  ["https", "443"],
  ["ftp", "21"],
]);

const entries: Entry[] = [];

/**
 * Allows URLs in sanitized HTML. While the list is empty, all web, mail and phone addresses pass; from the first entry
 * on, only the page's own and the listed ones do. A part that is left out matches anything, "*.example.org" matches
 * the hosts below that domain, and "/images/*" the paths that begin so.
 */
export function addUrlWhitelist(
  protocol?: string | null,
  host?: string | null,
  port?: string | number | null,
  path?: string | null,
): void {
  entries.push({
    protocol: (protocol ?? "").toLowerCase().replace(/:$/, ""),
    host: (host ?? "").toLowerCase(),
    port: String(port ?? ""),
    path: path ?? "",
  });
}

/** Returns whether a URL may stay in sanitized HTML. One that runs script never does. */
export function isAllowedUrl(text: string): boolean {
  const url = isSafeUrl(text) && resolve(text);
  if (!url) return false;
  if (url.protocol === location.protocol && url.host === location.host) return true;

  const protocol = url.protocol.slice(0, -1);
  if (entries.length === 0) return ORDINARY_PROTOCOLS.has(protocol);
  return entries.some(
    (entry) =>
      (entry.protocol ? entry.protocol === protocol : ORDINARY_PROTOCOLS.has(protocol)) &&
      matchesHost(entry.host, url.hostname) &&
      (!entry.port || entry.port === (url.port || DEFAULT_PORTS.get(protocol))) &&
      matchesPath(entry.path, url.pathname),
  );
}

function resolve(text: string): URL | undefined {
  try {
    return new URL(text, document.baseURI);
  } catch {
    return undefined;
  }
}

function matchesHost(pattern: string, host: string): boolean {
  return pattern.startsWith("*") ? host.endsWith(pattern.slice(1)) : !pattern || pattern === host;
}

function matchesPath(pattern: string, path: string): boolean {
  return pattern.endsWith("*") ? path.startsWith(pattern.slice(0, -1)) : !pattern || pattern === path;
}
