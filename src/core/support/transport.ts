import { isPlainObject } from "../../kit/objects";

/** A line to one other window. */
export interface Channel {
  send(text: string): void;
  close(): void;
}

export type Receiver = (text: string) => void;

interface Envelope {
  eventId: string;
  parameters: object;
}

const PREFIX = "qelUiSupport:";

/** Keeps texts, numbers, flags, lists and plain records. Functions, objects of a class and cycles become null. */
function toPortable(value: unknown, ancestors: readonly unknown[] = []): unknown {
  if (["string", "number", "boolean", "undefined"].includes(typeof value)) return value;
  if (ancestors.includes(value)) return null;

  const convert = (member: unknown) => toPortable(member, [...ancestors, value]);
  if (Array.isArray(value)) return value.map(convert);
  if (!isPlainObject(value)) return null;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, convert(member)]));
}

export function pack(eventId: string, parameters: object = {}): string {
  return PREFIX + JSON.stringify({ eventId, parameters: toPortable(parameters) });
}

export function unpack(text: string): Envelope {
  return JSON.parse(text.slice(PREFIX.length));
}

/** Connects to a window by messages. Sends and receives only while that window shows a page of the given origin. */
export function messageChannel(peer: Window, origin: string, receive: Receiver): Channel {
  function listen({ source, origin: from, data }: MessageEvent<unknown>): void {
    if (source === peer && from === origin && typeof data === "string" && data.startsWith(PREFIX)) receive(data);
  }

  window.addEventListener("message", listen);
  return {
    send: (text) => peer.postMessage(text, origin),
    close: () => window.removeEventListener("message", listen),
  };
}

declare global {
  interface Window {
    "qel-ui-support-receive"?: (text: string, source: Window) => void;
  }
}

/** Connects to a window of the same origin by plain calls, for a browser that passes no messages between windows. */
export function callChannel(peer: Window, receive: Receiver): Channel {
  window["qel-ui-support-receive"] = (text, source) => {
    if (source === peer) setTimeout(() => receive(text));
  };
  return {
    send: (text) => peer["qel-ui-support-receive"]?.(text, window),
    close: () => delete window["qel-ui-support-receive"],
  };
}
