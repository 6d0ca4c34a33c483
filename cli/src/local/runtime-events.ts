import {
  ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX,
  ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV,
} from "@orvanta/shared/run-process";
import { waitForReader } from "orvanta/process";
import { formatBriefJson, type WorkflowRuntimeEventSink } from "orvanta/runner";

/** Writes each runtime event as one line of standard output, when the caller has asked for them. */
export function createDesktopRuntimeEventEmitter(
  writeLine: (line: string) => void,
): WorkflowRuntimeEventSink | undefined {
  if (process.env[ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV] !== "1") return undefined;
  // The events of another run that this one starts would mix with its own.
  delete process.env[ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV];
  return (event) => {
    writeLine(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX + formatBriefJson(event));
    return waitForReader();
  };
}
