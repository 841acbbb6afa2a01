import { encodeURL } from "./encoders";
import { ajax } from "./http";
import { log } from "./log";

export interface FrameOptionsSettings {
  /** "allow" (the default) lets any page frame this one, "trusted" only those named here, anything else none. */
  mode?: string;
  /** Whether the page's own origin is trusted; true by default. */
  allowSameOrigin?: boolean;
  /** Trusted host names; each covers its subdomains. */
  whitelist?: readonly string[];
  /** Asked about any other origin with `?parentOrigin=`; the answer `{ "framing": true }` trusts it. */
  whitelistService?: string;
  /** Receives the decision. */
  callback?: (allowed: boolean) => void;
}

/** Guards against click-jacking: inside a frame, the page takes no input until its embedders prove to be trusted. */
export class FrameOptions {
  constructor(private readonly _mSettings: FrameOptionsSettings = {}) {
    const mode = _mSettings.mode || "allow";
    if (mode === "allow" || window.top === window) {
      _mSettings.callback?.(true);
      return;
    }

    document.documentElement.inert = true;
    if (mode !== "trusted") this._decide(false);
    else void this._trustsEmbedders().then((trusted) => this._decide(trusted));
  }

  private _decide(allowed: boolean): void {
    document.documentElement.inert = !allowed;
    if (!allowed) log.error("The page takes no input because it may not be shown in this frame", "", "FrameOptions");
    this._mSettings.callback?.(allowed);
  }

  /** Checks that all embedding pages are trusted. A hidden origin, or a service that fails, counts as not trusted. */
  private async _trustsEmbedders(): Promise<boolean> {
    try {
      const origins = location.ancestorOrigins ?? [document.referrer];
      const verdicts = await Promise.all(Array.from(origins, (origin) => this._trusts(new URL(origin))));
      return verdicts.every(Boolean);
    } catch {
      return false;
    }
  }

  private async _trusts({ origin, hostname }: URL): Promise<boolean> {
    const { allowSameOrigin = true, whitelist = [], whitelistService } = this._mSettings;
    if (allowSameOrigin && origin === location.origin) return true;
    if (whitelist.some((host) => hostname === host || hostname.endsWith(`.${host}`))) return true;
    if (!whitelistService) return false;

    const url = `${whitelistService}${whitelistService.includes("?") ? "&" : "?"}parentOrigin=${encodeURL(origin)}`;
    const answer = await ajax<{ framing?: unknown }>({ url, dataType: "json" });
    return answer.framing === true;
  }
}
