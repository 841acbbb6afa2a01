/** Folder URLs by resource-name prefix; the empty prefix is the resource root. */
const folders = new Map<string, string>([["", "resources/"]]);

/** Resources whose name begins with `prefix` (slash form) are loaded from below `url`; no URL removes the entry. */
export function registerResourcePath(prefix: string, url: string | { url?: string } | null | undefined): void {
  const folder = typeof url === "object" ? url?.url : url;
  if (folder === undefined) {
    if (prefix) folders.delete(prefix);
  } else {
    folders.set(prefix, folder.endsWith("/") ? folder : `${folder || "."}/`);
  }
}

/** Modules whose dotted name begins with `prefix` are loaded from below `url`. */
export function registerModulePath(prefix: string, url: string | { url?: string } | null | undefined): void {
  registerResourcePath(getResourceName(prefix, ""), url);
}

/** Turns a module name into a resource name: "qel.m.Button" gives "qel/m/Button.js". */
export function getResourceName(moduleName: string, suffix = ".js"): string {
  return moduleName.replaceAll(".", "/") + suffix;
}

/** Returns the URL of a resource, by the longest registered prefix of whole name segments. */
export function getResourcePath(resourceName: string, suffix = ""): string {
  const segments = resourceName ? resourceName.split("/") : [];
  let length = segments.length;
  while (!folders.has(segments.slice(0, length).join("/"))) length--;
  const url = folders.get(segments.slice(0, length).join("/")) + segments.slice(length).join("/");
  return (length === segments.length ? url.slice(0, -1) : url) + suffix;
}

/** Returns the URL of a module or, with a suffix that begins with a slash, of something in the folder of that name. */
export function getModulePath(moduleName: string, suffix = ""): string {
  return getResourcePath(getResourceName(moduleName, ""), suffix);
}
