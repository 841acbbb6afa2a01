// How the application, the diagnostics window and the frame bridge find each other.
import Device from "../../kit/Device";
import { getResourcePath } from "../../kit/modulePaths";
import { clearIntervalCall, intervalCall } from "../../kit/timers";
import { getUriParameters } from "../../kit/uriParameters";
import { tag } from "./markup";
import { callChannel, type Channel, messageChannel, pack, type Receiver } from "./transport";

/** The diagnostics window is listening. */
export const SETUP = "qelUiSupportSetup";
/** The diagnostics window is gone. */
export const TEARDOWN = "qelUiSupportTeardown";

const ORIGIN_PARAMETER = "qel-ui-xx-support-origin";
const BRIDGED_PARAMETER = "qel-ui-xx-support-bridged";
const WINDOW_FEATURES = "width=1000,height=800,resizable=yes,scrollbars=yes";
const CLOSED_CHECK_MS = 500;

/** The application's channel to the diagnostics window. Closing it closes the window. */
export interface ToolChannel extends Channel {
  focus?(): void;
}

function pageUrl(name: string, query: Record<string, string>): string {
  return `${getResourcePath(`qel/ui/core/support/${name}.html`)}?${new URLSearchParams(query)}`;
}

const originOf = (url: string) => new URL(url, document.baseURI).origin;
const applicationOrigin = () => getUriParameters().get(ORIGIN_PARAMETER) ?? location.origin;

/** Opens the diagnostics window and polls for its end, since a closing window cannot be relied on to report it. */
function openWindow(url: string, receive: Receiver, connect: (tool: Window) => Channel): ToolChannel | undefined {
  const tool = window.open(url, "_blank", WINDOW_FEATURES);
  if (!tool) return undefined;

  const channel = connect(tool);
  const watch = intervalCall(CLOSED_CHECK_MS, window, () => tool.closed && receive(pack(TEARDOWN)));
  return {
    send: channel.send,
    focus: () => tool.focus(),
    close() {
      clearIntervalCall(watch);
      channel.close();
      tool.close();
    },
  };
}

/** Opens the window through a hidden frame that relays, since Internet Explorer passes messages to frames only. */
function openThroughBridge(url: string, receive: Receiver): ToolChannel {
  const frame = document.body.appendChild(tag("iframe", { src: url, style: "display:none" }));
  const channel = messageChannel(frame.contentWindow!, originOf(url), receive);
  return {
    send: channel.send,
    close() {
      channel.close();
      frame.remove();
    },
  };
}

/** Opens the diagnostics window from the application. Returns nothing when the browser blocks it. */
export function openTool(receive: Receiver): ToolChannel | undefined {
  const query = { [ORIGIN_PARAMETER]: location.origin };
  if (Device.browser.internet_explorer) return openThroughBridge(pageUrl("msiebridge", query), receive);

  const url = pageUrl("support", query);
  return openWindow(url, receive, (tool) => messageChannel(tool, originOf(url), receive));
}

/** Connects the diagnostics window to its application. Returns nothing when no application has opened it. */
export function connectToOpener(receive: Receiver): Channel | undefined {
  const opener: Window | null = window.opener;
  if (!opener) return undefined;
  if (getUriParameters().get(BRIDGED_PARAMETER)) return callChannel(opener, receive);
  return messageChannel(opener, applicationOrigin(), receive);
}

/** Runs in the hidden frame: opens the diagnostics window and hands every message on, in both directions. */
export function relay(): void {
  const application = messageChannel(window.parent, applicationOrigin(), (text) => tool?.send(text));
  const url = pageUrl("support", { [BRIDGED_PARAMETER]: "true" });
  const tool = openWindow(url, application.send, (peer) => callChannel(peer, application.send));
  if (tool) window.addEventListener("pagehide", () => tool.close());
  else application.send(pack(TEARDOWN));
}
