/*
 * Gives the schedule screens one interface over two places of storage. The source chosen by the
 * caller decides whether calls go to the desktop host on `window` or through the API client, whose
 * answers are unwrapped by `readApiData`. Both kinds fix the workflow id when they are created, so
 * later calls name just the schedule. Two plain helpers work beside them: one orders the targets
 * that a schedule may run, the other reduces a record to the input that create and update take.
 */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowScheduleFire, WorkflowScheduleRecord } from "../../../host/store/types.ts";
import type {
  ProjectSource,
  ProjectSummary,
  WorkflowStructureResult,
} from "../../model/projects/index.ts";
import { apiClient, readApiData } from "../../server/index.ts";

/** The schedules of one project, wherever they are kept. A failure says what the user is to read. */
export interface WorkflowScheduleRepository {
  list(signal?: AbortSignal): Promise<WorkflowScheduleRecord[]>;
  create(input: WorkflowScheduleInput, signal?: AbortSignal): Promise<WorkflowScheduleRecord>;
  update(
    scheduleId: string,
    input: WorkflowScheduleInput,
    signal?: AbortSignal,
  ): Promise<WorkflowScheduleRecord>;
  delete(scheduleId: string): Promise<void>;
  runNow(scheduleId: string): Promise<WorkflowScheduleFire>;
  /** Newest first. */
  listFires(scheduleId: string, limit: number): Promise<WorkflowScheduleFire[]>;
}

export function createScheduleRepository(
  workflowId: string,
  source: ProjectSource,
): WorkflowScheduleRepository {
  return source === "local"
    ? createLocalRepository(workflowId)
    : createServerRepository(workflowId);
}

function createLocalRepository(workflowId: string): WorkflowScheduleRepository {
  // The host bridge is looked up when the repository is created, so without it the failure comes
  // here and not at the first call.
  const { orvantaDesktop: host } = window;
  if (!host) throw new Error(i18n.t("schedule.desktopOnly"));
  return {
    // The local calls take no abort signal: aborting a caller's signal does not reach the host.
    list: () => host.listLocalWorkflowSchedules(workflowId),
    create: (input) => host.createLocalWorkflowSchedule(workflowId, input),
    update: (id, input) => host.updateLocalWorkflowSchedule(workflowId, id, input),
    // `void (await …)` drops the host's answer, yet a rejection still reaches the caller.
    delete: async (id) => void (await host.deleteLocalWorkflowSchedule(workflowId, id)),
    runNow: (id) => host.runLocalWorkflowSchedule(workflowId, id),
    listFires: (id, limit) => host.listLocalWorkflowScheduleFires(workflowId, id, limit),
  };
}

function createServerRepository(workflowId: string): WorkflowScheduleRepository {
  return {
    list: (signal) => apiClient.listWorkflowSchedules(workflowId, { signal }).then(readApiData),
    create: (input, signal) =>
      apiClient.createWorkflowSchedule(workflowId, input, { signal }).then(readApiData),
    update: (id, input, signal) =>
      apiClient.updateWorkflowSchedule(workflowId, id, input, { signal }).then(readApiData),
    delete: async (id) => void readApiData(await apiClient.deleteWorkflowSchedule(workflowId, id)),
    runNow: (id) => apiClient.runWorkflowScheduleNow(workflowId, id).then(readApiData),
    listFires: (id, limit) =>
      apiClient.listWorkflowScheduleFires(workflowId, id, limit).then(readApiData),
  };
}

/** What a schedule can run, the default first: the sources of this machine, or exactly one of the online versions. */
export function listScheduleTargets(
  { versions, latest }: Pick<ProjectSummary, "versions" | "latest">,
  source: ProjectSource,
  structure?: Pick<WorkflowStructureResult, "resolvedTarget"> | null,
): string[] {
  if (source === "local") return ["dev"];
  // A version without a status counts as online.
  const online = versions
    .filter(({ status = "online" }) => status === "online")
    .map(({ version }) => version);
  // Both preferences must themselves be online. With 1.0.0 and 1.1.0 online, latest 1.1.0 and a
  // resolved target of "draft", just 1.1.0 is left here.
  const preferred = [structure?.resolvedTarget, latest].filter(
    (target) => target != null && online.includes(target),
  ) as string[];
  // A Set keeps the first place of a duplicate, so the preferred 1.1.0 followed by 1.0.0 and 1.1.0
  // gives 1.1.0, 1.0.0.
  const targets = new Set([...preferred, ...online]);
  return [...targets].filter((target) => target && target !== "draft" && target !== "latest");
}

/** What made a schedule as it is. */
export function toScheduleInput(schedule: WorkflowScheduleInput): WorkflowScheduleInput {
  // The fields are picked by name because callers pass whole records, whose id and other stored
  // fields must not be sent back as input.
  const { name, enabled, resolvedTarget, entrypointId, timezone, trigger, paramValues } = schedule;
  return { name, enabled, resolvedTarget, entrypointId, timezone, trigger, paramValues };
}
