import { isAbortError } from "../api-response.ts";
import { ServerConnection } from "../connection.ts";
import { nameConnectionFailure } from "../server-watch.ts";

/**
 * The lines of a body, as many at a time as have arrived together: none while a long one is on its way. The last one
 * needs no end. A line may be as long as a whole report, so its pieces are joined once.
 */
export async function* readLines(body: ReadableStream<Uint8Array>): AsyncGenerator<string[]> {
  const decoder = new TextDecoder();
  let pieces: string[] = [];
  try {
    for await (const bytes of body) {
      const [first = "", ...others] = decoder.decode(bytes, { stream: true }).split("\n");
      pieces.push(first);
      const rest = others.pop();
      yield rest === undefined ? [] : [pieces.join(""), ...others];
      if (rest !== undefined) pieces = [rest];
    }
  } catch (error) {
    if (!isAbortError(error)) ServerConnection.onUnanswered?.();
    throw nameConnectionFailure(error);
  }
  yield [pieces.join("") + decoder.decode()];
}
