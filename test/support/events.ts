import type EventProvider from "../../src/base/EventProvider";

type Parameters = Record<string, unknown>;

/**
 * Records the named events that an object fires from now on, each as its name and parameters. The returned list grows.
 */
export function recordEvents(source: EventProvider, ...names: string[]): [name: string, parameters: Parameters][] {
  const fired: [string, Parameters][] = [];
  for (const name of names) {
    source.attachEvent(name, (event) => {
      const { id: _id, ...parameters } = event.getParameters() as Parameters;
      fired.push([name, parameters]);
    });
  }
  return fired;
}

/** Records which of the named events an object fires from now on, in their order. */
export function namesFired(source: EventProvider, ...names: string[]): string[] {
  const fired: string[] = [];
  for (const name of names) source.attachEvent(name, () => fired.push(name));
  return fired;
}

/** Waits for the next event of this name, and gives its parameters. */
export function next(source: EventProvider, name: string): Promise<Parameters> {
  return new Promise((resolve) => source.attachEventOnce(name, (event) => resolve({ ...event.getParameters() })));
}
