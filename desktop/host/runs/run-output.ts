import { StringDecoder } from "node:string_decoder";
import { isRecord, tryParseJson, type AsJson } from "@orvanta/shared/json";
import { ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX } from "@orvanta/shared/run-process";
import type { WorkflowRuntimeEvent } from "orvanta";

/** A runtime event as a run process prints it. */
export type RuntimeEvent = AsJson<WorkflowRuntimeEvent>;

export interface RunOutputReader {
  write(chunk: Buffer): void;
  /** Reads what is left and answers all that was no event. */
  end(): string;
}

/**
 * Takes the runtime events out of what a run process prints, each as soon as its line is complete. A line
 * that only looks like one stays in the output.
 */
export function createRunOutputReader(onEvent: (event: RuntimeEvent) => void): RunOutputReader {
  const decoder = new StringDecoder("utf8");
  const plainLines: string[] = [];
  /** The pieces of a line whose end has not come yet; a long one comes in many. */
  let unfinishedLine: string[] = [];

  function readLine(line: string): void {
    const event = line.startsWith(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX)
      ? tryParseJson(line.slice(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX.length))
      : undefined;
    if (isRecord(event)) onEvent(event as RuntimeEvent);
    else plainLines.push(line);
  }

  function finishLine(lastPiece: string): void {
    const line = unfinishedLine.join("") + lastPiece;
    unfinishedLine = [];
    readLine(line);
  }

  return {
    write(chunk) {
      const text = decoder.write(chunk);
      let start = 0;
      for (let end; (end = text.indexOf("\n", start)) >= 0; start = end + 1) {
        finishLine(text.slice(start, end + 1));
      }
      if (start < text.length) unfinishedLine.push(text.slice(start));
    },
    end() {
      finishLine(decoder.end());
      return plainLines.join("");
    },
  };
}
