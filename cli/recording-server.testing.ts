/** A server that answers what a test says, and remembers what it was asked. */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";
import type { TestContext } from "node:test";

interface RecordedRequest {
  /** Method and address: "GET /api/workflows?x=1". */
  line: string;
  headers: Record<string, string>;
  /** The parsed JSON, or the text of another body. */
  body: unknown;
}

interface RecordingServer {
  requests: RecordedRequest[];
  /** What signs a process of the tool in. */
  env: { ORVANTA_SERVER_URL: string; ORVANTA_SERVER_ADMIN_KEY: string };
}

/** A text goes out as it is, anything else as JSON. */
export async function startRecordingServer(
  t: TestContext,
  answer: (request: RecordedRequest, index: number) => unknown,
): Promise<RecordingServer> {
  const requests: RecordedRequest[] = [];
  const server = createServer(async (incoming, outgoing) => {
    const text = (await buffer(incoming)).toString();
    const isJson = incoming.headers["content-type"] === "application/json";
    const request: RecordedRequest = {
      line: `${incoming.method} ${incoming.url}`,
      headers: incoming.headers as Record<string, string>,
      body: isJson ? JSON.parse(text) : text,
    };
    const reply = answer(request, requests.push(request) - 1);
    outgoing.end(typeof reply === "string" ? reply : JSON.stringify(reply));
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  t.after(() => server.close().closeAllConnections());
  const { port } = server.address() as AddressInfo;
  return {
    requests,
    env: {
      ORVANTA_SERVER_URL: `http://127.0.0.1:${port}/`,
      ORVANTA_SERVER_ADMIN_KEY: "secret-key",
    },
  };
}
