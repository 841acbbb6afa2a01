import { afterEach, beforeAll, vi } from "vitest";
import { commands } from "vitest/browser";
import { boot, sheetsLoaded } from "./boot";

await boot();

// Importing a control loads its library, and with it a style sheet.
beforeAll(() => sheetsLoaded(document));

// Test files take turns in one window, where the mouse would stay over whatever is rendered next.
beforeAll(() => commands.mouse("move", { x: innerWidth - 1, y: innerHeight - 1 }));

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});
