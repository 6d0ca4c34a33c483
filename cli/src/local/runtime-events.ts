import { createSafeJsonReplacer, type WorkflowRuntimeEvent } from "orvanta/runner";

export const ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV = "ORVANTA_DESKTOP_RUNTIME_EVENTS";
export const ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX = "__ORVANTA_RUNTIME_EVENT__";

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
