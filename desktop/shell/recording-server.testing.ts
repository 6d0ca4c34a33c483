/*
 * Starts an HTTP server on a free local port and collects connections and requests in order of
 * arrival, so that a test can also tell when nothing has reached it.
 */
import { once } from "node:events";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";

/** A server that notes what reaches it, beginning with bare connections. */
export async function startRecordingServer(
  answer: RequestListener = (_request, response) => void response.end(),
) {
  const reached: string[] = [];
  const server = createServer((request, response) => {
    reached.push(`${request.method} ${request.url}`);
    answer(request, response);
  });
  server.on("connection", () => reached.push("connection"));
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  // Closing alone would let connections that are still in use stay open.
  const close = () => void server.close().closeAllConnections();
  return { url: `http://127.0.0.1:${port}`, reached, close };
}
