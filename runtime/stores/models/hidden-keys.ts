/** Some vendors and servers repeat the key that they refuse. Nobody may find it in a report. */
import type { HttpReply } from "@orvanta/shared/http-request";

/** A shorter key is a placeholder, whose letters may be part of any word. */
const SHORTEST_SECRET = 8;

export function hideKey(text: string, key: string): string {
  return key.length < SHORTEST_SECRET ? text : text.replaceAll(key, "…");
}

/** The same reply; when it refuses, the key is hidden in what it says. */
export function hideKeyInRefusal(reply: HttpReply, key: string): HttpReply {
  const { status, statusText, headers } = reply;
  if (status < 400) return reply;
  const text = async () => hideKey(await reply.text(), key);
  async function* readBody() {
    yield Buffer.from(await text());
  }
  return { status, statusText, headers, body: readBody(), text };
}
