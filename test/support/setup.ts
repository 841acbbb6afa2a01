import { afterEach, beforeAll, vi } from "vitest";
import { boot, sheetsLoaded } from "./boot";

await boot();

// Importing a control loads its library, and with it a style sheet.
beforeAll(() => sheetsLoaded(document));

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});
