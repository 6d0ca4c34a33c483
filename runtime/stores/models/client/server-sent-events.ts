import { tryParseJson } from "@orvanta/shared/json";

/** The data of each event of a stream, as soon as the event is complete. */
export async function* readServerSentEvents(
  body: AsyncIterable<Uint8Array> | null,
): AsyncGenerator<string, void, undefined> {
  const decoder = new TextDecoder();
  /** A line that has only begun. One event may be as long as the whole answer, so it is joined once. */
  let begun: string[] = [];
  let data: string[] = [];
  for await (const bytes of body ?? []) {
    const text = decoder.decode(bytes, { stream: true });
    let start = 0;
    for (let end = text.indexOf("\n"); end >= 0; end = text.indexOf("\n", start)) {
      const line = begun.join("") + text.slice(start, end).replace(/\r$/, "");
      begun = [];
      start = end + 1;
      if (line.startsWith("data:")) {
        // Some servers keep the connection awake with events that hold nothing.
        data.push(...readData(line));
      } else if (line === "" && data.length > 0) {
        yield data.join("\n");
        data = [];
      }
    }
    if (start < text.length) begun.push(text.slice(start));
  }
  // Not every server ends its last event. One that has broken off is none.
  const last = [...data, ...readData(begun.join(""))].join("\n");
  if (last === "[DONE]" || tryParseJson(last) !== undefined) yield last;
}

function readData(line: string): string[] {
  const data = line.startsWith("data:") ? line.slice(5).trim() : "";
  return data === "" ? [] : [data];
}
