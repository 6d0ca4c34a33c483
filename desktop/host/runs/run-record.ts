/** Builds the durable account of a run from what its process left behind. */
import { readAssistantTarget } from "@orvanta/shared/developer-assistant";
import { isRecord, readFilledString } from "@orvanta/shared/json";
import type { UserInputResolved } from "@orvanta/shared/live-runs";
import { readToolPermissionPolicy } from "@orvanta/shared/tool-permissions";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import type {
  LocalRunExternal,
  LocalRunRecord,
  LocalRunReport,
  LocalRunScheduleSource,
  WorkspaceTarget,
} from "../store/types.ts";
import { readPendingUserInput, readResolvedUserInputs } from "./user-inputs.ts";

export { readAssistantTarget as readAssistantTargetFromExternal };

/** What a run was started with, as far as its record keeps it. */
export interface LocalRunContext {
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
  assistantTarget?: WorkspaceTarget;
  assistantTargetProjectId?: string;
  schedule?: LocalRunScheduleSource;
}

export interface FinishedLocalRun extends LocalRunContext {
  projectId?: string;
  /** As its events told it. */
  runId?: string;
  args: string[];
  /** What it was started with. */
  resolvedUserInputs?: UserInputResolved[];
  /** ISO-8601 times of the host, from the request to the end of the process. */
  startedAt: string;
  endedAt: string;
  exitCode: number;
  /** Without events and report. */
  stdout: string;
  stderr: string;
  /** As the process printed it. */
  report: LocalRunReport | null;
  cancelled: boolean;
}

export function createLocalRunRecordForPersistence(run: FinishedLocalRun): LocalRunRecord {
  const { projectId, args, stdout, stderr, schedule } = run;
  const report: Record<string, unknown> = isRecord(run.report) ? run.report : {};
  const entrypointId = readFilledString(report.entrypointId) ?? run.entrypointId?.trim();
  const entrypointTitle = readFilledString(report.entrypointTitle) ?? run.entrypointTitle?.trim();
  const conversationId = readFilledString(report.conversationId) ?? run.conversationId;
  const external = createLocalRunExternal({ ...run, conversationId });
  const createdAt = readFilledString(report.startedAt) ?? run.startedAt;
  const status = run.cancelled
    ? "aborted"
    : (readFilledString(report.status) ?? (run.exitCode === 0 ? "success" : "failed"));
  const pendingUserInput = readPendingUserInput(report.pendingUserInput);
  // A process that dies at once doesn't report the answers that it was given.
  const reportedAnswers = readResolvedUserInputs(report.resolvedUserInputs);
  const resolvedUserInputs = reportedAnswers?.length ? reportedAnswers : run.resolvedUserInputs;
  return {
    runId: readFilledString(report.runId) ?? run.runId ?? `local-${Date.now().toString(36)}`,
    workflowName: readFilledString(report.workflowName) ?? (projectId || "local"),
    ...(entrypointId && { entrypointId }),
    ...(entrypointTitle && { entrypointTitle }),
    ...schedule,
    ...(conversationId && { conversationId }),
    target: "dev",
    resolvedTarget: "local",
    args,
    ...(external && { external }),
    status,
    createdAt,
    durationMs: Number.isFinite(report.durationMs)
      ? (report.durationMs as number)
      : Math.max(0, Date.parse(run.endedAt) - Date.parse(createdAt)),
    exitCode: status === "success" ? 0 : run.exitCode || 1,
    stdout,
    stderr,
    ...(pendingUserInput && { pendingUserInput }),
    ...(resolvedUserInputs && { resolvedUserInputs }),
    report: run.report,
  };
}

/** The context of the run outside its report; nothing when there is none. */
function createLocalRunExternal({
  schedule,
  conversationId,
  toolPermissionPolicies,
  assistantTarget,
  assistantTargetProjectId,
}: LocalRunContext): LocalRunExternal | undefined {
  const external: LocalRunExternal = {
    ...(schedule && { source: "schedule" }),
    ...(conversationId && { conversationId }),
    ...(toolPermissionPolicies && { toolPermissionPolicies }),
    ...(assistantTarget && { assistantTarget }),
    ...(assistantTargetProjectId && { assistantTargetProjectId }),
  };
  return Object.keys(external).length > 0 ? external : undefined;
}

/** A reader of the report alone can then tell which schedule ran it. */
export function withLocalRunScheduleMetadata(
  report: LocalRunReport | null,
  schedule?: LocalRunScheduleSource,
): LocalRunReport | null {
  return report && schedule ? { ...report, ...schedule } : report;
}

export function readToolPermissionPoliciesFromExternal(
  external: unknown,
): WorkflowToolPermissionPolicyMap | undefined {
  const stored = isRecord(external) ? external.toolPermissionPolicies : undefined;
  const policies = Object.entries(isRecord(stored) ? stored : {}).flatMap(([name, policy]) =>
    isRecord(policy) ? [[name, readToolPermissionPolicy(policy)] as const] : [],
  );
  return policies.length > 0 ? Object.fromEntries(policies) : undefined;
}
