/**
 * Adds a style sheet to the page. Its link gets the attribute `qel-ui-ready`: "true" once loaded, "false" on failure.
 * There is one link per id: a link to another URL is replaced where it stands, so the cascade keeps its order.
 */
export function includeStyleSheet(url: string, id?: string): HTMLLinkElement {
  const link = Object.assign(document.createElement("link"), { rel: "stylesheet", href: url }, id ? { id } : {});
  const present = id ? document.getElementById(id) : null;
  if (present instanceof HTMLLinkElement && present.href === link.href) return present;

  link.addEventListener("load", () => link.setAttribute("qel-ui-ready", "true"));
  link.addEventListener("error", () => link.setAttribute("qel-ui-ready", "false"));
  if (present instanceof HTMLLinkElement) present.replaceWith(link);
  else document.head.append(link);
  return link;
}

/** Adds a script to the page; the promise settles when it has run or failed to load. */
export function includeScript(url: string, id?: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement("script"), { src: url }, id ? { id } : {});
    script.addEventListener("load", () => resolve());
    script.addEventListener("error", () => reject(new Error(`Script ${url} could not be loaded`)));
    document.head.append(script);
  });
}

/** Runs a script text in the global scope. */
export function globalEval(code: string): void {
  // oxlint-disable-next-line no-eval -- running the text is the job
  window.eval(code);
}

const reported = new Set<string>();

/** Has the browser name the line of a syntax error, which it does only for a script that it has loaded itself. */
function reportPlace(error: unknown, script: string, url: string): void {
  if (!(error instanceof SyntaxError) || reported.has(url) || isReadable(script)) return;
  reported.add(url);
  includeScript(url).catch(() => undefined);
}

/** Tells a script that cannot be read at all from one that has thrown a syntax error, as JSON does. */
function isReadable(script: string): boolean {
  try {
    // oxlint-disable-next-line no-new-func, typescript/no-implied-eval -- reads the text without running it
    return Boolean(new Function(script));
  } catch {
    return false;
  }
}

/** Runs a fetched script under its own address, so that stack traces and source maps find it. */
export function runScript(text: string, url: string): void {
  const address = new URL(url, document.baseURI);
  const script = text.replace(/^(\/\/# sourceMappingURL=)(\S+)\s*$/m, (_, head: string, map: string) => {
    return head + new URL(map, address).href;
  });
  try {
    globalEval(`${script}\n//# sourceURL=${address.href}`);
  } catch (error) {
    reportPlace(error, script, address.href);
    throw error;
  }
}
