import { readCurrentTime } from "@orvanta/shared/records";
import { findActiveConversationRequestId } from "../../model/conversations/index.ts";
import type { ProjectSource } from "../../model/projects/index.ts";
import {
  createLiveLocalRunRecord,
  createPendingRunId,
  findRuntimeEventRunRecord,
  type LocalRunRecord,
  type WorkspaceTarget,
} from "../../model/runs/index.ts";
import { readOpenProject } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";
import { readConversations } from "../turns/index.ts";

/** Where a run belongs. */
export interface RunPlace {
  workflowId: string;
  /** The side on which the project runs: this machine unless told otherwise. */
  source?: ProjectSource;
  /** Absent for a run that somebody else has started. */
  requestId?: string;
}

/** A run as the page asks for it; the id of the request names it until it tells its own. */
export interface RunRequest extends RunPlace {
  requestId: string;
}

/** For a run of another project than the open one. */
export interface RunActionOptions {
  workflowId?: string;
  projectSource?: ProjectSource;
}

/** One side of a project. */
export type ProjectPlace = Required<Omit<RunPlace, "requestId">>;

export function readProjectPlace({
  workflowId,
  projectSource,
}: RunActionOptions = {}): ProjectPlace {
  const open = readOpenProject();
  return { workflowId: workflowId ?? open.workflowId, source: projectSource ?? open.source };
}

/** The run as it is known here. */
export function findKnownRun(
  { workflowId, source }: ProjectPlace,
  runId: string,
): LocalRunRecord | null {
  return findRuntimeEventRunRecord(useDesktopStore.getState(), workflowId, { runId }, source);
}

/** In a conversation, the request that the run answers: what it says next belongs to the same message. */
export function findTurn(
  { conversationId, runId }: LocalRunRecord,
  { workflowId, source }: ProjectPlace,
): string | undefined {
  const conversations = readConversations(useDesktopStore.getState(), source);
  return conversationId
    ? findActiveConversationRequestId(conversations, workflowId, conversationId, runId)
    : undefined;
}

/** The record of a run that has not begun yet. */
export function createPendingRun(
  { workflowId, requestId, source }: RunRequest,
  input: {
    args: string[];
    entrypointId?: string;
    conversationId?: string;
    /** What the developer assistant works on. */
    assistantTarget?: WorkspaceTarget;
  },
): LocalRunRecord {
  const state = useDesktopStore.getState();
  const isOpen = workflowId === state.selectedWorkflow;
  const entrypoints = (isOpen && state.structure?.structure.entrypoints) || [];
  const target = isOpen && (state.selectedTarget || state.latestVersion);
  const { assistantTarget } = input;
  return createLiveLocalRunRecord({
    ...input,
    assistantTargetProjectId:
      assistantTarget?.kind === "project" ? assistantTarget.projectId : undefined,
    runId: createPendingRunId(requestId),
    workflowName: state.workflows.find(({ id }) => id === workflowId)?.name ?? workflowId,
    entrypointTitle: entrypoints.find(({ id }) => id === input.entrypointId)?.title,
    startedAt: readCurrentTime(),
    clientRequestId: requestId,
    ...(source === "server" && { target: target || "latest", resolvedTarget: target || "latest" }),
  });
}
