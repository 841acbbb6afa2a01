/*
 * Runs a real Vite server with the plugin and sends two requests to the test services: an upload
 * broken off halfway, then a body that is not JSON. The spy counts the messages to the browser,
 * and the single one expected must stem from the second request, which is answered with status
 * 500.
 */
import { type AddressInfo, connect } from "node:net";
import { expect, it, onTestFinished, vi } from "vitest";
import { createServer } from "vite";
import { builtFramework } from "./testServer.ts";

it("covers the tests with an error of a service, but not because a request was given up", async () => {
  const server = await createServer({
    configFile: false,
    logLevel: "silent",
    server: { port: 0, watch: null },
    optimizeDeps: { noDiscovery: true },
    // Its cache belongs to the server of the running tests.
    plugins: [{ ...builtFramework(), config: undefined }],
  });
  onTestFinished(() => server.close());
  await server.listen();
  const { port } = server.httpServer!.address() as AddressInfo;
  const sent = vi.spyOn(server.environments.client.hot, "send");

  const upload = connect(port, "localhost");
  upload.write("POST /services/upload HTTP/1.1\r\nHost: localhost\r\nContent-Length: 9\r\n\r\nhalf");
  await new Promise((ended) => {
    // `once` returns the request, so the listener is in place before `upload.destroy()` runs.
    server.httpServer!.once("request", (request) => request.once("close", ended) && upload.destroy());
  });
  const answer = await fetch(`http://localhost:${port}/services/odata/any/~command`, {
    method: "POST",
    body: "no JSON",
  });
  expect([answer.status, sent.mock.calls.length]).toEqual([500, 1]);
});
