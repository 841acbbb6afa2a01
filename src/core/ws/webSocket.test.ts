/*
 * Runs the WebSocket wrapper against the test server's echo service and compares the complete
 * sequence of events it fires. A helper listens to every event type and fills an array that the
 * tests poll, because events arrive later than the calls that cause them.
 */
import { expect, it } from "vitest";
import { logged } from "../../../test/support/stage";
import ReadyState from "./ReadyState";
import WebSocket from "./WebSocket";

function eventsOf(socket: WebSocket): unknown[] {
  const events: unknown[] = [];
  for (const name of Object.values(WebSocket.M_EVENTS)) {
    socket.attachEvent(name, (event) => events.push([name, ...Object.values(event.getParameters())]));
  }
  // The array is returned while still empty and keeps growing, so callers must poll it.
  return events;
}

it("sends before it is open, gets the echo, closes, and then only warns", async () => {
  const warnings = logged("warning");
  const socket = new WebSocket("/services/socket", ["a", "b"]);
  const events = eventsOf(socket);
  expect(socket.send("one").send("two").getReadyState()).toBe(ReadyState.CONNECTING);
  await expect.poll(() => events).toEqual([["open"], ["message", "one"], ["message", "two"]]);
  expect(socket.getProtocol()).toBe("b");

  // The second close meets a connection that is already closing, which gives the first of the
  // three warnings below.
  socket.close("done").close();
  await expect.poll(() => events.at(-1)).toEqual(["close", 1000, "done", true]);
  socket.send("late").close();
  expect(warnings).toEqual([
    "Unable to close WebSocket connection. Connection is already closing.",
    "Unable to send WebSocket message. Connection is already closed or closing. message: late",
    "Unable to close WebSocket connection. Connection is already closed.",
  ]);
});

it("holds a close back until it is open, and reports a refusal", async () => {
  const closed = eventsOf(new WebSocket(`ws://${location.host}/services/socket`).close(4001, "early"));
  const refused = eventsOf(new WebSocket("/services/socket/refused").send("lost"));
  await expect.poll(() => closed).toEqual([["open"], ["close", 4001, "early", true]]);
  // Code 1006 marks a connection that ended without a closing handshake, so the reason is empty
  // and the last value false.
  await expect.poll(() => refused).toEqual([["error"], ["close", 1006, "", false]]);
});

it("checks its arguments, and resolves a URL against the page's folder", () => {
  expect(() => Reflect.construct(WebSocket, [1])).toThrow("sUrl must be a string.");
  expect(() => Reflect.construct(WebSocket, ["/", 1])).toThrow(
    "aProtocols must be a string, array of strings or undefined.",
  );
  // Only the first "http" is replaced, so an https page gives "wss".
  expect(WebSocket.prototype["_resolveFullUrl"]("feed")).toBe(
    new URL("feed", location.href).href.replace("http", "ws"),
  );
});
