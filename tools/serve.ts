// Serves www/ on loopback: on the port in PORT, else on 8080 or, when that is taken, on any free one.
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import sirv from "sirv";
import { WWW } from "./files.ts";

const server = createServer(sirv(WWW, { dev: true, dotfiles: true }));
server.once("error", (error: NodeJS.ErrnoException) => {
  if (error.code !== "EADDRINUSE" || process.env.PORT) throw error;
  server.listen(0, "127.0.0.1");
});
server.on("listening", () => {
  console.log(`Qel is running at http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
});
server.listen(Number(process.env.PORT ?? 8080), "127.0.0.1");
