import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { WebSocketServer } from "ws";

const server = new WebSocketServer({ noServer: true, handleProtocols: (offered) => [...offered].at(-1) ?? false });

/** A web socket that echoes each message. Below "/refused" it hangs up instead. */
export function upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
  if (request.url?.endsWith("/refused")) return void socket.destroy();
  server.handleUpgrade(request, socket, head, (client) =>
    client.on("message", (data, binary) => client.send(data, { binary })),
  );
}
