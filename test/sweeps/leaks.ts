import { vi } from "vitest";
import ResizeHandler from "../../src/core/ResizeHandler";
import { getCore } from "../../src/kit/core";
import Device from "../../src/kit/Device";
import { $ } from "../../src/platform/dom";

/** A timer this short may run out by itself after its control has gone, provided that it then does no harm. */
const SHORT_MS = 500;

type Method = (...args: never[]) => unknown;

/** Reports each call of a method, with its result, for the rest of the test. */
function observe(owner: object, name: string, report: (args: unknown[], result: unknown) => void): void {
  const methods = owner as Record<string, Method>;
  const original = methods[name];
  vi.spyOn(methods, name).mockImplementation((...args) => {
    const result = original.apply(owner, args);
    report(args, result);
    return result;
  });
}

function watchTimers(held: Map<unknown, string>, overdue: string[]): void {
  const { setTimeout } = window;
  vi.spyOn(window as Window, "setTimeout").mockImplementation((handler, delay = 0, ...args) => {
    const label = `timer of ${delay} ms: ${String(handler).slice(0, 80)}`;
    const id: unknown = setTimeout(() => {
      held.delete(id);
      if (delay > SHORT_MS) overdue.push(label);
      (handler as Method)(...(args as never[]));
    }, delay);
    held.set(id, label);
    return id as number;
  });
  observe(window, "setInterval", ([, delay], id) => held.set(id, `interval of ${delay} ms`));
  for (const clear of ["clearTimeout", "clearInterval"]) observe(window, clear, ([id]) => held.delete(id));
}

/** Pairs of calls that name what they attach and detach by their first two arguments. */
function watchListeners(owner: object, attach: string, detach: string, label: string): () => string[] {
  let attached: unknown[][] = [];
  observe(owner, attach, (args) => attached.push(args));
  observe(owner, detach, (args) => {
    attached = attached.filter(([first, second]) => first !== args[0] || second !== args[1]);
  });
  return () =>
    attached
      .filter(([, , options]) => !(options as AddEventListenerOptions | undefined)?.signal?.aborted)
      .map(([first]) => `${label}: ${String(first).slice(0, 80)}`);
}

/** The DOM library shares one native listener among all handlers of a type, so they are counted in its own records. */
function libraryHandlers(): string[] {
  const records = $ as unknown as { _data(target: object, key: "events"): Record<string, unknown[]> | undefined };
  return [window, document, document.body].flatMap((target) =>
    Object.entries(records._data(target, "events") ?? {}).map(([type, list]) => `${list.length} handlers of ${type}`),
  );
}

/** Starts watching; the returned function lists whatever has been acquired since and is still held. */
export function watchForLeaks(): () => string[] {
  const held = new Map<unknown, string>();
  const overdue: string[] = [];
  watchTimers(held, overdue);
  observe(ResizeHandler, "register", (_, id) => id && held.set(id, "resize registration"));
  observe(ResizeHandler, "deregister", ([id]) => held.delete(id));
  const listeners = [
    watchListeners(window, "addEventListener", "removeEventListener", "window listener"),
    watchListeners(document, "addEventListener", "removeEventListener", "document listener"),
    ...(["resize", "orientation", "media"] as const).map((name) =>
      watchListeners(Device[name], "attachHandler", "detachHandler", `${name} handler`),
    ),
  ];

  const elements = () => Object.keys(getCore().mElements).map((id) => `element ${id}`);
  const before = new Set([...elements(), ...libraryHandlers()]);
  const nodes = () => [...document.body.querySelectorAll("*")];
  const nodesBefore = new Set(nodes());

  return () => [
    ...held.values(),
    ...overdue,
    ...listeners.flatMap((list) => list()),
    ...[...elements(), ...libraryHandlers()].filter((entry) => !before.has(entry)),
    ...nodes()
      .filter((node) => !nodesBefore.has(node))
      .map((node) => `node ${node.outerHTML.slice(0, 80)}`),
  ];
}
