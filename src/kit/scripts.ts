function checked(request: XMLHttpRequest): string {
  if (request.status >= 400) throw new Error(`${request.status} - ${request.statusText}`);
  return request.responseText;
}

export function fetchScriptSync(url: string): string {
  const request = new XMLHttpRequest();
  request.open("GET", url, false);
  request.send();
  return checked(request);
}

export function fetchScript(url: string): Promise<string> {
  return new Promise<XMLHttpRequest>((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open("GET", url);
    request.addEventListener("load", () => resolve(request));
    request.addEventListener("error", () => reject(new Error("network error")));
    request.send();
  }).then(checked);
}

/** Runs a script in the global scope, under its own address so that stack traces and source maps find it. */
export function runScript(text: string, url: string): void {
  const address = new URL(url, document.baseURI);
  const script = text.replace(/^(\/\/# sourceMappingURL=)(\S+)\s*$/m, (_, head: string, map: string) => {
    return head + new URL(map, address).href;
  });
  // oxlint-disable-next-line no-eval -- running a fetched script synchronously is the job
  window.eval(`${script}\n//# sourceURL=${address.href}`);
}
