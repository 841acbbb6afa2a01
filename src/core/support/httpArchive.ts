// Measurements in the HTTP Archive format 1.2, each dressed as a request.
import Device from "../../kit/Device";
import type { Measurement } from "../../kit/measure";

export type LogEntry = ReturnType<typeof toLogEntry>;

// A form has no field for an empty list, so each list gets one blank record.
const noCookies = () => [{ dummy: "" }];
/**
 * A function rather than a constant, so that no two entries share a record.
 */
const noPairs = () => [{ name: "", value: "" }];
const noCache = () => ({ lastAccess: "", eTag: "", hitCount: "" });

/**
 * Maps a measurement to an entry. With id "a", start 0 and duration 250 it gives the url "a", the
 * start "1970-01-01T00:00:00.000Z", and 250 as both time and receive. The other timings are -1,
 * which the format reads as not applicable, so the timings still add up to the time. A start that
 * is no valid date makes toISOString throw.
 */
function toLogEntry({ id, info, start, duration }: Measurement) {
  return {
    id,
    pageref: info,
    startedDateTime: new Date(start).toISOString(),
    time: duration,
    request: {
      method: "GET",
      url: id,
      httpVersion: "HTTP/1.1",
      cookies: noCookies(),
      headers: noPairs(),
      queryString: noPairs(),
      headersSize: 0,
      bodySize: 0,
    },
    response: {
      status: 200,
      statusText: "OK",
      httpVersion: "HTTP/1.1",
      cookies: noCookies(),
      headers: noPairs(),
      content: { size: 0, compression: 0, mimeType: "text/html; charset=utf-8", text: "\n" },
      redirectURL: "",
      headersSize: 0,
      bodySize: 0,
    },
    cache: { beforeRequest: noCache(), afterRequest: noCache() },
    timings: { blocked: -1, dns: -1, connect: -1, send: -1, wait: -1, receive: duration, ssl: -1 },
  };
}

export const toLogEntries = (measurements: Measurement[]) => measurements.map(toLogEntry);

/**
 * The end of the id alone decides: "home_page" becomes a page, "home_page_2" stays an entry.
 */
const isPage = ({ id }: LogEntry) => id.endsWith("_page");

function toPage({ startedDateTime, id, pageref, time }: LogEntry) {
  return { startedDateTime, id, title: pageref, pageTimings: { onContentLoad: -1, onLoad: time } };
}

/**
 * Splits the entries without overlap, so each ends up either in pages or in entries, in its given
 * order.
 */
export function createArchive(entries: LogEntry[]) {
  return {
    log: {
      version: "1.2",
      creator: { name: "QELVantel PerformanceRecorder", version: "1.1" },
      browser: { name: navigator.userAgent, version: Device.browser.version },
      pages: entries.filter(isPage).map(toPage),
      entries: entries.filter((entry) => !isPage(entry)),
    },
  };
}
