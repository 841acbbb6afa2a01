import { flagOf, type Flags } from "./flags";

const BROWSER = { INTERNET_EXPLORER: "ie", FIREFOX: "ff", CHROME: "cr", SAFARI: "sf", ANDROID: "an" } as const;

/** Name and version are missing when only the engine is known, and empty and -1 when not even that. */
export interface ParsedBrowser {
  name?: (typeof BROWSER)[keyof typeof BROWSER] | "";
  versionStr?: string;
  version?: number;
  mobile: boolean;
  webkit?: boolean;
  webkitVersion?: string;
  mozilla?: boolean;
  msie?: boolean;
  phantomJS?: boolean;
}

export interface BrowserRecord extends ParsedBrowser, Flags<typeof BROWSER> {
  /** Major and minor version as one number. Where it is missing, every comparison with it is false. */
  version: number;
  BROWSER: typeof BROWSER;
}

function matchEngine(userAgent: string): { engine?: string; version: string } {
  const text = userAgent.toLowerCase();
  // Trident comes first, because its phone edition also names the other engines.
  const match =
    /(trident)\/[\w.]+;.*rv:([\w.]+)/.exec(text) ??
    /(webkit)[ /]([\w.]+)/.exec(text) ??
    /(opera)(?:.*version)?[ /]([\w.]+)/.exec(text) ??
    /(msie) ([\w.]+)/.exec(text) ??
    (text.includes("compatible") ? null : /(mozilla)(?:.*? rv:([\w.]+))?/.exec(text));
  return { engine: match?.[1], version: match?.[2] ?? "0" };
}

function family(name: ParsedBrowser["name"], versionText: string): Partial<ParsedBrowser> {
  const version = parseFloat(versionText);
  return { name, version, versionStr: String(version) };
}

function webkitFamily(userAgent: string): Partial<ParsedBrowser> {
  const chrome = /(?:Chrome|CriOS)\/(\d+\.\d+).\d+/.exec(userAgent);
  if (chrome) return family(BROWSER.CHROME, chrome[1]);
  const android = /Android .+ Version\/(\d+\.\d+)/.exec(userAgent);
  if (android) return family(BROWSER.ANDROID, android[1]);
  const safari = /(Version|PhantomJS)\/(\d+\.\d+).*Safari/.exec(userAgent);
  return safari ? { ...family(BROWSER.SAFARI, safari[2]), phantomJS: safari[1] === "PhantomJS" } : {};
}

/** Returns the version that Internet Explorer behaves like: that of its document mode, but never one below 8. */
function documentMode(): string | undefined {
  const mode = (document as { documentMode?: number }).documentMode;
  return mode ? String(mode === 7 ? 8 : mode) : undefined;
}

export function getBrowser(customUserAgent?: string): ParsedBrowser {
  const userAgent = customUserAgent || navigator.userAgent;
  const mobile = userAgent.includes("Mobile");
  const { engine, version } = matchEngine(userAgent);
  switch (engine) {
    case "mozilla": {
      const firefox = /Firefox\/(\d+\.\d+)/.exec(userAgent);
      return { ...(firefox && family(BROWSER.FIREFOX, firefox[1])), mobile, mozilla: true };
    }
    case "webkit": {
      const webkitVersion = /webkit\/([\d.]+)/i.exec(userAgent)?.[1];
      return { ...webkitFamily(userAgent), mobile, webkit: true, ...(webkitVersion && { webkitVersion }) };
    }
    case "msie":
    case "trident": {
      const mode = customUserAgent ? undefined : documentMode();
      return { ...family(BROWSER.INTERNET_EXPLORER, mode ?? version), mobile: false, msie: true };
    }
    default:
      return { name: "", versionStr: "", version: -1, mobile: false };
  }
}

export function detectBrowser(): BrowserRecord {
  const browser = getBrowser();
  return { ...browser, BROWSER, ...flagOf(BROWSER, browser.name) } as BrowserRecord;
}
