/** How schedules are saved that others may change meanwhile, on a server that may not answer. */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowScheduleRecord } from "../../../host/store/types.ts";
import { hasSameContent } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { toScheduleInput, type WorkflowScheduleRepository } from "./schedule-repository.ts";

export interface ScheduleEdit {
  input: WorkflowScheduleInput;
  /** The same before the user changed it. Default: the schedule as it was shown. */
  opened?: WorkflowScheduleInput;
  signal?: AbortSignal;
}

/** Fails with what the user is to read. */
export type SaveSchedule = (edit: ScheduleEdit) => Promise<void>;

/** Leaves alone what only others have changed since the schedule was shown. */
export async function changeSchedule(
  repository: WorkflowScheduleRepository,
  shown: WorkflowScheduleRecord,
  { input, opened = toScheduleInput(shown), signal }: ScheduleEdit,
): Promise<void> {
  const now = (await repository.list(signal)).find(({ id }) => id === shown.id);
  if (!now) throw new Error(i18n.t("schedule.operation.notFound"));
  const theirs = findChanges(toScheduleInput(shown), toScheduleInput(now));
  const mine = findChanges(opened, input);
  await repository.update(shown.id, { ...input, ...theirs, ...mine }, signal);
}

function findChanges(
  before: WorkflowScheduleInput,
  after: WorkflowScheduleInput,
): Partial<WorkflowScheduleInput> {
  const known = listParts(before);
  const changed = listParts(after).filter((part, place) => !hasSameContent(part, known[place]));
  return Object.assign({}, ...changed);
}

/** When a schedule runs changes as a whole, and so does what runs with which parameters. */
function listParts(schedule: WorkflowScheduleInput): Partial<WorkflowScheduleInput>[] {
  const { name, enabled, timezone, trigger, resolvedTarget, entrypointId, paramValues } = schedule;
  const work = { resolvedTarget, entrypointId, paramValues };
  return [{ name }, { enabled }, { timezone, trigger }, work];
}

/**
 * Makes one schedule, however often that is tried: a server whose answer nobody has waited for may have made it
 * all the same, and the next try changes that one.
 */
export function createScheduleMaker(repository: WorkflowScheduleRepository): SaveSchedule {
  let tried: { name: string; knownIds: string[] } | undefined;
  return async ({ input, signal }) => {
    const schedules = await repository.list(signal);
    // Others may have made one of the same name meanwhile.
    const userId = useDesktopStore.getState().connection.user?.userId;
    const made = schedules.find(
      ({ id, name, createdByUserId }) =>
        name === tried?.name && createdByUserId === userId && !tried.knownIds.includes(id),
    );
    const knownIds = tried?.knownIds ?? schedules.map(({ id }) => id);
    tried = { name: input.name.trim(), knownIds };
    if (made) await repository.update(made.id, input, signal);
    else await repository.create(input, signal);
  };
}
