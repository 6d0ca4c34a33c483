import {
  ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX,
  ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV,
} from "@orvanta/shared/run-process";
import { createSafeJsonReplacer, type WorkflowRuntimeEvent } from "orvanta/runner";

/** Writes each runtime event as one line of standard output, when the caller has asked for them. */
export function createDesktopRuntimeEventEmitter(
  writeLine: (line: string) => void,
): ((event: WorkflowRuntimeEvent) => void) | undefined {
  if (process.env[ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV] !== "1") return undefined;
  return (event) =>
    writeLine(
      ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX + JSON.stringify(event, createSafeJsonReplacer()),
    );
}
