import { onTestFinished } from "vitest";
import { commands } from "vitest/browser";
import type Core from "../../src/core/Core";
import { getCore } from "../../src/kit/core";
import { type BootConfig, bootstrapScript, frameworkOf, initialised } from "./boot";
import { DEVICES } from "./devices";

export interface FrameOptions {
  /** A user agent with its size and real touch support. */
  device?: keyof typeof DEVICES;
  userAgent?: string;
  width?: number;
  height?: number;
  /** Bootstrap attributes without their prefix; the empty text takes a default away. */
  config?: BootConfig;
  /** The address's query and hash: "?qel-ui-rtl=true". */
  query?: string;
  /** Markup after the bootstrap script, in place of an empty `<div id="content">`. */
  body?: string;
  /** Runs before the bootstrap script. */
  prepare?(view: FrameWindow): void;
}

export type FrameWindow = Window & typeof globalThis;

export interface Frame {
  element: HTMLIFrameElement;
  window: FrameWindow;
  document: Document;
  core: Core;
  kit: typeof qel.kit;
  /** A public module of the frame's own framework. */
  load<Path extends keyof QelModules>(path: Path): QelModules[Path];
}

const CONTROL_LIBRARIES = ["qel.m", "qel.ui.layout", "qel.ui.unified", "qel.ui.suite"];

const loaded = (element: HTMLElement) => new Promise((resolve) => element.addEventListener("load", resolve));

function fakeDevice(view: FrameWindow, userAgent: string, width: number, height: number): void {
  const platform = /iPhone|iPad/.exec(userAgent)?.[0] ?? (userAgent.includes("Android") ? "Linux armv8l" : undefined);
  Object.defineProperty(view.navigator, "userAgent", { value: userAgent, configurable: true });
  if (!platform) return;
  Object.defineProperty(view.navigator, "platform", { value: platform, configurable: true });
  for (const [name, value] of Object.entries({ width, height })) {
    Object.defineProperty(view.screen, name, { value, configurable: true });
  }
}

/**
 * Lists the libraries for a frame to boot with. One fetched on first use would be measured before its sheet is there.
 */
function librariesInUse(): string {
  const inUse = getCore().getLoadedLibraries();
  return CONTROL_LIBRARIES.filter((name) => name in inUse).join();
}

/**
 * Boots a framework of its own in a frame that lasts for the test. It starts with the libraries that the test file has
 * imported, unless `config` names others. An uncaught error in it fails the test.
 */
export async function bootFrame(options: FrameOptions = {}): Promise<Frame> {
  const device = options.device && DEVICES[options.device];
  const { userAgent, width = 800, height = 600, config = {}, query = "", body } = { ...device, ...options };
  if (device) {
    await commands.emulateTouch(true);
    onTestFinished(() => commands.emulateTouch(false));
  }

  const element = document.createElement("iframe");
  element.src = `/files/test/support/frame.html${query}`;
  element.style.cssText = `position: fixed; top: 0; left: 0; border: 0; width: ${width}px; height: ${height}px`;
  // The page calls this while it is being parsed, so it boots like any other and keeps its address.
  const writePage = (view: FrameWindow) => {
    view.addEventListener("error", (event) => reportError(event.error ?? event.message));
    if (userAgent) fakeDevice(view, userAgent, width, height);
    options.prepare?.(view);
    view.document.write(bootstrapScript({ libs: librariesInUse(), ...config }).outerHTML);
    view.document.write(`<body class="qelUiBody">${body ?? '<div id="content"></div>'}`);
  };
  document.body.append(Object.assign(element, { writePage }));
  onTestFinished(() => element.remove());
  await loaded(element);

  const view = element.contentWindow as FrameWindow;
  await initialised(view);

  const { kit, ui } = frameworkOf(view);
  const load = kit._requirePath as Frame["load"];
  return { element, window: view, document: view.document, core: ui.getCore(), kit, load };
}

/** Renders the frame's pending changes, then lets the timers run that this has set, and those that they set. */
export async function settle({ core, window }: Frame): Promise<void> {
  core.applyChanges();
  for (let turn = 0; turn < 3; turn++) await new Promise((resolve) => window.setTimeout(resolve));
}
