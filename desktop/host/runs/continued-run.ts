import { createOrvantaLocalizedError } from "@orvanta/shared/i18n";
import { readRuntimeFailureMessage, withFailureDetails } from "@orvanta/shared/live-runs";
import type { LocalProjectRuntimeEvent, LocalRunResult, ProcessHost } from "./types.ts";

/**
 * Carries on a run that has got an answer. Its program begins anew, and a mistake that was saved meanwhile may keep it
 * from that: then this fails like a run that can't start, and nobody has heard of an end. So the question stays.
 */
export async function continueRun(
  host: ProcessHost,
  run: (host: ProcessHost) => Promise<LocalRunResult>,
): Promise<LocalRunResult> {
  let hasBegun = false;
  let failure: LocalProjectRuntimeEvent | undefined;
  const result = await run({
    ...host,
    send(name, payload) {
      hasBegun ||= payload.event.type !== "workflow_failed";
      if (hasBegun) host.send(name, payload);
      else failure = payload;
    },
  });
  if (!failure) return result;
  const { event } = failure;
  const { report } = result;
  if (report?.nodes.length === 0) {
    const reason = withFailureDetails(readRuntimeFailureMessage(event), report);
    throw createOrvantaLocalizedError(reason, event);
  }
  host.send("onLocalProjectRuntimeEvent", failure);
  return result;
}
