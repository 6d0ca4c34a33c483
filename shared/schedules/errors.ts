import type { MessageKeyIn, OrvantaI18nDescriptor } from "@orvanta/shared/i18n";

/** An error about a schedule: English in `message`, and a reference to the text in the reader's language. */
export interface WorkflowScheduleLocalizedError extends Error {
  orvantaI18n: OrvantaI18nDescriptor;
}

type ScheduleMessageValues = Record<string, string | number>;

/** `key` stands under "schedule." in the message catalogs: "validation.<name>" or "operation.<name>". */
export function createWorkflowScheduleLocalizedError(
  key: MessageKeyIn<"schedule">,
  message: string,
  values?: ScheduleMessageValues,
): WorkflowScheduleLocalizedError {
  return Object.assign(new Error(message), {
    name: "WorkflowScheduleLocalizedError",
    orvantaI18n: {
      namespace: "common" as const,
      key: `schedule.${key}` as const,
      ...(values && { values }),
    },
  });
}

/** The error of a failed check. */
export function scheduleError(
  name: MessageKeyIn<"schedule.validation">,
  message: string,
  values?: ScheduleMessageValues,
): WorkflowScheduleLocalizedError {
  return createWorkflowScheduleLocalizedError(`validation.${name}`, message, values);
}
