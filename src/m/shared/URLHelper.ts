/*
 * Builds tel:, sms: and mailto: URLs from loose input and opens them, or a URL given as it is,
 * through a single exit. Each trigger method passes the result of its normalize method to
 * redirect, which checks the URL, informs the listeners and then navigates. The module exports one
 * instance, so its importers share the same listeners.
 */
import type { Optional } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type EventHandler } from "../../base/EventProvider";
import { assert } from "../../kit/assert";
import { log } from "../../kit/log";
import { isSafeUrl } from "../../kit/urlSafety";
import { encodeComponent } from "../../platform/encoding";

type Email = [
  address?: Optional<string>,
  subject?: Optional<string>,
  body?: Optional<string>,
  cc?: Optional<string>,
  bcc?: Optional<string>,
];

/** The event's `getParameters` gives the URL itself. */
type RedirectHandler = EventHandler<Event<string>>;

const isText = (value: unknown): value is string => typeof value === "string" && value !== "";

/**
 * Keeps digits, +, * and # only: "+1 (23) 4-5" becomes "+12345". Null, undefined and "" give "",
 * which leaves a bare "tel:" or "sms:".
 */
const cleanNumber = (number: Optional<string>) => (isText(number) ? number.replace(/[^\d+*#]/g, "") : "");

class UrlLauncher extends EventProvider {
  normalizeTel(number?: Optional<string>): string {
    return `tel:${cleanNumber(number)}`;
  }

  normalizeSms(number?: Optional<string>): string {
    return `sms:${cleanNumber(number)}`;
  }

  normalizeEmail(...[address, subject, body, cc, bcc]: Email): string {
    // A missing or empty field yields false and is filtered out, so no "cc=" without a value
    // appears. The pattern for the body matches "\r\n" as one break, so that existing pairs aren't
    // doubled.
    const parameters = [
      isText(subject) && `subject=${encodeComponent(subject)}`,
      isText(body) && `body=${encodeComponent(body.replace(/\r\n?|\n/g, "\r\n"))}`,
      isText(bcc) && `bcc=${encodeComponent(bcc.trim())}`,
      isText(cc) && `cc=${encodeComponent(cc.trim())}`,
    ].filter(Boolean);
    const query = parameters.length > 0 ? `?${parameters.join("&")}` : "";
    return `mailto:${isText(address) ? encodeComponent(address.trim()) : ""}${query}`;
  }

  /** Tells the listeners, then leaves the page or opens a new window. A URL that would run script is refused. */
  redirect(url: string, newWindow?: boolean): void {
    assert(isText(url), `${this.toString()}#redirect: URL must be a string`);
    if (!isSafeUrl(url)) {
      log.error(`${this.toString()}#redirect: the URL could run script and is not followed`);
      return;
    }
    // Comes before the navigation, which may unload the page and its listeners. A refused URL has
    // returned above and fires nothing.
    this.fireEvent("redirect", url);
    if (newWindow) window.open(url, "_blank", "noopener");
    else window.location.href = url;
  }

  attachRedirect(handler: RedirectHandler, listener?: object): this {
    return this.attachEvent<string>("redirect", handler, listener);
  }

  detachRedirect(handler: RedirectHandler, listener?: object): this {
    return this.detachEvent("redirect", handler, listener);
  }

  triggerTel(number?: Optional<string>): void {
    this.redirect(this.normalizeTel(number));
  }

  triggerSms(number?: Optional<string>): void {
    this.redirect(this.normalizeSms(number));
  }

  triggerEmail(...email: Email): void {
    this.redirect(this.normalizeEmail(...email));
  }

  override toString(): string {
    return "qel.m.URLHelper";
  }
}

/** Hands numbers, e-mails and other URLs to the device's own apps. */
export default new UrlLauncher();
