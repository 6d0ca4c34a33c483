import { StringDecoder } from "node:string_decoder";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import type { RuntimeEvent } from "@orvanta/shared/live-runs";
import {
  LONGEST_REPORT_LENGTH,
  ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX,
} from "@orvanta/shared/run-process";
import { KEPT_OUTPUT_LENGTH, OutputEnd } from "../tool/index.ts";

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
  const plainLines = new OutputEnd();
  /** The report follows the last event, and begins a line. */
  let mayBeReport = false;
  /** The pieces of a line whose end has not come yet; a long one comes in many. */
  let unfinishedLine: string[] = [];
  let unfinishedLength = 0;

  function readLine(line: string): void {
    const event = line.startsWith(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX)
      ? tryParseJson(line.slice(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX.length))
      : undefined;
    if (isRuntimeEvent(event)) {
      mayBeReport = false;
      onEvent(event);
    } else {
      mayBeReport ||= line.startsWith("{");
      plainLines.add(line, mayBeReport ? LONGEST_REPORT_LENGTH : KEPT_OUTPUT_LENGTH);
    }
  }

  function finishLine(lastPiece: string): void {
    const line = unfinishedLine.join("") + lastPiece;
    unfinishedLine = [];
    unfinishedLength = 0;
    readLine(line);
  }

  return {
    write(chunk) {
      const text = decoder.write(chunk);
      let start = 0;
      for (let end; (end = text.indexOf("\n", start)) >= 0; start = end + 1) {
        finishLine(text.slice(start, end + 1));
      }
      if (start === text.length) return;
      unfinishedLine.push(text.slice(start));
      unfinishedLength += text.length - start;
      if (unfinishedLength > LONGEST_REPORT_LENGTH) finishLine("");
    },
    end() {
      finishLine(decoder.end());
      return plainLines.toString();
    },
  };
}

/** Any program in the process can print what begins like an event. */
function isRuntimeEvent(value: unknown): value is RuntimeEvent {
  if (!isRecord(value)) return false;
  switch (value.type) {
    case "timer_started":
    case "timer_finished":
      return isRecord(value.timer);
    case "workflow_aborted":
      return typeof value.reason === "string";
    case "conversation_title_updated":
      return typeof value.title === "string";
    default:
      return typeof value.type === "string";
  }
}
