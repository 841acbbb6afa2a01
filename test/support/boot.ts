export type BootConfig = Record<string, string>;

const DEFAULTS: BootConfig = { theme: "qel_frostline", language: "en-US", "xx-bindingSyntax": "complex" };

/** The bootstrap script's element, with each entry of `config` as a `data-qel-ui-` attribute. */
export function bootstrapScript(config: BootConfig): HTMLScriptElement {
  const script = document.createElement("script");
  script.id = "qel-ui-bootstrap";
  script.src = "/www/resources/qel-ui-core.js";
  for (const [key, value] of Object.entries({ ...DEFAULTS, ...config })) {
    if (value) script.setAttribute(`data-qel-ui-${key}`, value);
  }
  return script;
}

/** The global `qel` of a page that has booted. */
export function frameworkOf(view: Window): typeof qel {
  return Reflect.get(view, "qel");
}

/** Resolves when every style sheet of the page has arrived or failed. */
export async function sheetsLoaded(page: Document): Promise<void> {
  const pending = page.querySelectorAll<HTMLLinkElement>("link[id^=qel-ui-theme-]:not([qel-ui-ready])");
  await Promise.all(
    Array.from(pending, (link) => {
      return new Promise((resolve) => ["load", "error"].forEach((type) => link.addEventListener(type, resolve)));
    }),
  );
}

export async function initialised(view: Window): Promise<void> {
  await new Promise<void>((resolve) =>
    frameworkOf(view)
      .ui.getCore()
      .attachInit(() => resolve()),
  );
  await sheetsLoaded(view.document);
}

/** Boots the framework in this page. */
export async function boot(config: BootConfig = {}): Promise<void> {
  const script = bootstrapScript(config);
  await new Promise((resolve, reject) => {
    script.addEventListener("load", resolve);
    script.addEventListener("error", () => reject(new Error("There is no www/ to run against: build first")));
    document.head.append(script);
  });
  document.body.classList.add("qelUiBody");
  await initialised(window);
}
