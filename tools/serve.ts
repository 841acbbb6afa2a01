// Serves www/ and pages/ on loopback: on the port in PORT, else on 8080 or, when that is taken, on any free one.
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { serveSite } from "./site.ts";

const server = createServer(serveSite());
const listen = async (port: number) => once(server.listen(port, "127.0.0.1"), "listening");

const { PORT } = process.env;
try {
  await (PORT ? listen(Number(PORT)) : listen(8080).catch(() => listen(0)));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  console.log(`Qel is running at ${address}`);
  console.log(`The example application is at ${address}pages/teashop/`);
} catch (error) {
  const reason = (error as NodeJS.ErrnoException).code === "EADDRINUSE" ? "is taken" : "cannot be used";
  console.error(`Port ${PORT} ${reason}. Set PORT to another, or leave it out to get a free one.`);
  process.exitCode = 1;
}
