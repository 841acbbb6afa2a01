/*
 * Exercises the storage wrappers against the real sessionStorage and against a backend whose
 * operations all throw. The wrappers are cached for the life of the module, so a test that depends
 * on how one is constructed needs a prefix not used before. After each test the spies are restored
 * and sessionStorage is emptied.
 */
import { afterEach, expect, it, vi } from "vitest";
import { log } from "./log";
import { storage } from "./storage";

function refuse(): never {
  throw new Error("refused");
}

afterEach(() => {
  vi.restoreAllMocks();
  sessionStorage.clear();
});

it("is its own default wrapper, and keeps one wrapper per type and prefix", () => {
  expect(storage()).toBe(storage);
  expect(storage("session", "state.key_")).toBe(storage);
  expect(storage("local", "app")).toBe(storage("local", "app"));
  expect([storage.getType(), storage("local", "app").getType()]).toEqual(["session", "local"]);
});

it("stores JSON under its prefix", () => {
  expect(storage.put("a", { x: 1 })).toBe(true);
  expect(sessionStorage.getItem("state.key_-a")).toBe('{"x":1}');
  // Broken JSON makes the parse throw inside get, which then gives null just as for an absent key.
  sessionStorage.setItem("state.key_-broken", "{");
  expect([storage.get("a"), storage.get("broken"), storage.get("absent")]).toEqual([{ x: 1 }, null, null]);
  expect([storage.remove("a"), storage.get("a")]).toEqual([true, null]);
});

it("removes only its own entries, unless told to clear", () => {
  const app = storage("session", "app");
  for (const id of ["x1", "x2", "y"]) app.put(id, id);
  storage.put("x1", 1);
  expect(app.removeAll("x")).toBe(true);
  expect(Object.keys(sessionStorage).sort()).toEqual(["app-y", "state.key_-x1"]);
  expect([app.clear(), sessionStorage.length, app.removeAll()]).toEqual([true, 0, false]);
});

// Only the trial write in the constructor is refused. The later put would succeed, but the wrapper
// has kept no backend.
it("stays unsupported when the storage refused the first write", () => {
  vi.spyOn(Storage.prototype, "setItem").mockImplementationOnce(refuse);
  const full = storage("session", "full");
  expect([full.isSupported(), full.put("a", 1), storage("global").isSupported()]).toEqual([false, false, false]);
});

it("answers failures and misuse with false or null", () => {
  const error = vi.spyOn(log, "error").mockImplementation(() => {});
  const failing = storage({ setItem: refuse, getItem: refuse, removeItem: refuse, clear: refuse });
  expect([failing.put("a", 1), failing.get("a"), failing.remove("a"), failing.clear()]).toEqual([
    false,
    null,
    false,
    false,
  ]);
  // "toString" is inherited by the Type object but not its own key, so it counts as no storage
  // type.
  expect([storage.put("", 1), storage("toString").isSupported()]).toEqual([false, false]);
  expect(error).toHaveBeenCalledTimes(2);
});
