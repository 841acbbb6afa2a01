// Runs in Node: real input that the page cannot make for itself. Tests use it through ./input.
import { setTimeout as wait } from "node:timers/promises";
import type { CDPSession, Page } from "playwright";
import type { BrowserCommandContext } from "vitest/node";

export interface Point {
  x: number;
  y: number;
}

/** "cancel" is what the system does to a touch that it takes for itself. */
export type FingerAction = "down" | "move" | "up" | "cancel";

/** What the browser tells a screen reader about a node. */
export interface SpokenNode {
  /** The id of the element. */
  id: string;
  role: string;
  name: string;
  description: string;
  invalid: boolean;
  focusable: boolean;
}

const sessions = new WeakMap<Page, Promise<CDPSession>>();

function sessionOf({ page, context }: BrowserCommandContext): Promise<CDPSession> {
  if (!sessions.has(page)) sessions.set(page, context.newCDPSession(page));
  return sessions.get(page)!;
}

/** Finds the id in a list of attribute names and values. */
const idIn = (attributes: string[]) => attributes.find((_, index) => index % 2 && attributes[index - 1] === "id");

const alone = new WeakSet<Page>();

/** Closes what a tap opens. Behind another window or a file dialog, the page would stand still. */
function keepAlone({ page, context }: BrowserCommandContext): void {
  if (alone.has(page)) return;
  alone.add(page);
  context.on("page", (other) => void other.close());
  page.on("filechooser", () => {});
}

/** How long the browser may take for a gesture on a busy machine. Behind a dialog of its own, a page is never sent one. */
const ANSWER_MS = 60_000;

/** Fails if the browser does not answer. */
async function answered(gesture: Promise<unknown>): Promise<void> {
  const late = wait(ANSWER_MS, undefined, { ref: false }).then(() => {
    throw new Error("The browser does not answer a touch");
  });
  await Promise.race([gesture, late]);
}

export const inputCommands = {
  async wheel({ page }: BrowserCommandContext, at: Point, distance: number): Promise<void> {
    await page.mouse.move(at.x, at.y);
    await page.mouse.wheel(0, distance);
  },

  async mouse({ page }: BrowserCommandContext, action: "down" | "move" | "up", at: Point): Promise<void> {
    await page.mouse.move(at.x, at.y);
    if (action !== "move") await page.mouse[action]();
  },

  /** Sends a touch event with the points at which fingers now lie. A finger without a point has been lifted. */
  async finger(context: BrowserCommandContext, action: FingerAction, ...points: Point[]): Promise<void> {
    const type = ({ down: "touchStart", move: "touchMove", up: "touchEnd", cancel: "touchCancel" } as const)[action];
    const session = await sessionOf(context);
    const touchPoints = action === "up" || action === "cancel" ? points.slice(1) : points;
    await session.send("Input.dispatchTouchEvent", { type, touchPoints });
  },

  /** Presses and releases in one go, so that a busy machine makes no long press of it. */
  async press(context: BrowserCommandContext, device: "mouse" | "finger", at: Point): Promise<void> {
    if (device === "mouse") return context.page.mouse.click(at.x, at.y);
    await Promise.all([inputCommands.finger(context, "down", at), inputCommands.finger(context, "up", at)]);
  },

  /** Taps after some milliseconds, also if the page is busy then. */
  async lateTap(context: BrowserCommandContext, delay: number, at: Point): Promise<void> {
    await wait(delay);
    await inputCommands.press(context, "finger", at);
  },

  /**
   * Moves a finger along the points, and ends its touch at the last one. The browser gets the first move alone, by which it
   * tells a scroll, and all further ones together.
   */
  async stroke(context: BrowserCommandContext, end: "up" | "cancel", ...points: Point[]): Promise<void> {
    keepAlone(context);
    const session = await sessionOf(context);
    const send = (type: "touchStart" | "touchMove" | "touchEnd" | "touchCancel", ...touchPoints: Point[]) =>
      session.send("Input.dispatchTouchEvent", { type, touchPoints });
    const [start, first, ...others] = points;
    await answered(Promise.all([send("touchStart", start), first && send("touchMove", first)]));
    const moves = others.map((point) => send("touchMove", point));
    await answered(Promise.all([...moves, send(end === "up" ? "touchEnd" : "touchCancel")]));
  },

  async emulateTouch(context: BrowserCommandContext, enabled: boolean): Promise<void> {
    await (await sessionOf(context)).send("Emulation.setTouchEmulationEnabled", { enabled });
  },

  /** Puts the page under a palette of the user's own, or ends that. */
  async emulateForcedColors({ page }: BrowserCommandContext, enabled: boolean): Promise<void> {
    await page.emulateMedia({ forcedColors: enabled ? "active" : null });
  },

  /** Everything on the test's page that a screen reader finds. */
  async accessibilityTree(context: BrowserCommandContext): Promise<SpokenNode[]> {
    const session = await sessionOf(context);
    const url = (await context.frame()).url();
    const { frameTree } = await session.send("Page.getFrameTree");
    const frameId = frameTree.childFrames?.find(({ frame }) => url.startsWith(frame.url))?.frame.id;
    await session.send("DOM.enable");
    const elements = await session.send("DOM.getFlattenedDocument", { depth: -1, pierce: true });
    await session.send("DOM.disable");
    const ids = new Map(elements.nodes.map(({ backendNodeId, attributes = [] }) => [backendNodeId, idIn(attributes)]));
    const { nodes } = await session.send("Accessibility.getFullAXTree", { frameId });
    return nodes
      .filter(({ ignored }) => !ignored)
      .map(({ backendDOMNodeId, role, name, description, properties = [] }) => {
        const stateOf = (key: string) => properties.find((property) => property.name === key)?.value.value;
        return {
          id: ids.get(backendDOMNodeId ?? 0) ?? "",
          role: `${role?.value}`,
          name: `${name?.value ?? ""}`,
          description: `${description?.value ?? ""}`,
          invalid: (stateOf("invalid") ?? "false") !== "false",
          focusable: stateOf("focusable") === true,
        };
      });
  },

  /** How many layouts the browser has done since it was first asked. */
  async layoutCount(context: BrowserCommandContext): Promise<number> {
    const session = await sessionOf(context);
    await session.send("Performance.enable");
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "LayoutCount")!.value;
  },

  /** Sets the page's time zone. The empty text restores the machine's zone. */
  async emulateTimeZone(context: BrowserCommandContext, timezoneId: string): Promise<void> {
    await (await sessionOf(context)).send("Emulation.setTimezoneOverride", { timezoneId });
  },
};

type InPage<Command> = Command extends (context: BrowserCommandContext, ...args: infer Args) => infer Result
  ? (...args: Args) => Result
  : never;
type InputCommands = { [Name in keyof typeof inputCommands]: InPage<(typeof inputCommands)[Name]> };

declare module "vitest/browser" {
  interface BrowserCommands extends InputCommands {}
}
