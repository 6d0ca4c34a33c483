import { StringDecoder } from "node:string_decoder";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import type { RuntimeEvent } from "@orvanta/shared/live-runs";
import {
  LONGEST_REPORT_LENGTH,
  ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX,
} from "@orvanta/shared/run-process";
import { ReportFinder } from "@orvanta/shared/run-report";
import type { LocalRunReport } from "../store/types.ts";
import { OutputEnd } from "../tool/index.ts";

interface RunOutput {
  /** As the first event tells it, unless it was known before. */
  runId?: string;
  /** What was printed besides events and report. */
  stdout: string;
  report: LocalRunReport | null;
}

interface RunOutputReader {
  /** Settles when the run has told its end. Its process may stay for longer. */
  reported: Promise<LocalRunReport>;
  write(chunk: Buffer): void;
  /** Reads what is left. */
  end(): RunOutput;
}

/**
 * Takes the runtime events out of what a run process prints, each as soon as its line is complete, and the
 * report. A line that only looks like an event stays in the output.
 */
export function createRunOutputReader(
  onEvent: (event: RuntimeEvent) => void,
  knownRunId?: string,
): RunOutputReader {
  const decoder = new StringDecoder("utf8");
  const plainLines = new OutputEnd();
  let runId = knownRunId;
  const reports = new ReportFinder(() => runId);
  const reported = Promise.withResolvers<LocalRunReport>();
  /** The pieces of a line whose end has not come yet; a long one comes in many. */
  let unfinishedLine: string[] = [];
  let unfinishedLength = 0;

  function readLine(line: string): void {
    const event = line.startsWith(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX)
      ? tryParseJson(line.slice(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX.length))
      : undefined;
    if (isRuntimeEvent(event)) {
      runId ??= event.runId;
      onEvent(event);
    } else {
      plainLines.add(reports.take(line));
      const { endedAt, nodes } = reports.report ?? {};
      // A program may print a record of its own that begins with the id of the run.
      if (endedAt && nodes) reported.resolve(reports.report as LocalRunReport);
    }
  }

  function finishLine(lastPiece: string): void {
    const line = unfinishedLine.join("") + lastPiece;
    unfinishedLine = [];
    unfinishedLength = 0;
    readLine(line);
  }

  return {
    reported: reported.promise,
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
      plainLines.add(reports.end());
      const report = (reports.report ?? null) as LocalRunReport | null;
      return { runId, stdout: plainLines.toString().trim(), report };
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
      // Absent when the title was cleared.
      return value.title === undefined || typeof value.title === "string";
    default:
      return typeof value.type === "string";
  }
}
