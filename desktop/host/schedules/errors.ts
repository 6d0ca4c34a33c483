import type { MessageKeyIn } from "@orvanta/shared/i18n";
import {
  createWorkflowScheduleLocalizedError,
  type WorkflowScheduleLocalizedError,
} from "@orvanta/shared/schedules";

/** The error of an operation on a schedule; `name` stands under "schedule.operation" in the catalogs. */
export function scheduleOperationError(
  name: MessageKeyIn<"schedule.operation">,
  message: string,
  values?: Record<string, string>,
): WorkflowScheduleLocalizedError {
  return createWorkflowScheduleLocalizedError(`operation.${name}`, message, values);
}

/** A local schedule runs the sources as they stand; versions exist only on a server. */
export function assertDevTarget({ resolvedTarget }: { resolvedTarget: string }): void {
  if (resolvedTarget !== "dev") {
    throw scheduleOperationError(
      "desktopDevTargetRequired",
      'Desktop workflow schedules must use resolvedTarget "dev".',
    );
  }
}
