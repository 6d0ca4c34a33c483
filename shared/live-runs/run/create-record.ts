/*
 * Builds the record with which a run begins, and the copy with which a waiting run goes on. A new
 * record is running from the start, with empty nodes and outputs, and its status and identity
 * stand both in the record and in its report. Code that changes one of the two has to change the
 * other as well.
 */
import { reopenAskingNodes } from "./nodes.ts";
import type { LiveRunRecord, LocalRunExternal, WorkspaceTarget } from "../types.ts";

interface LiveRunOptions {
  runId: string;
  workflowName: string;
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  args?: string[];
  startedAt: string;
  clientRequestId?: string;
  assistantTarget?: WorkspaceTarget;
  assistantTargetProjectId?: string;
  target?: string;
  resolvedTarget?: string;
}

/** The record of a run that has told nothing yet. */
export function createLiveLocalRunRecord(options: LiveRunOptions): LiveRunRecord {
  const { runId, workflowName, entrypointId, entrypointTitle, conversationId } = options;
  const { args = [], startedAt, target = "dev", resolvedTarget = "local" } = options;
  // Spread into the record and into its report, so that both name the same run.
  const run = { runId, workflowName, entrypointId, entrypointTitle, conversationId };
  return {
    ...run,
    target,
    resolvedTarget,
    args,
    clientRequestId: options.clientRequestId,
    external: createExternal(options),
    status: "running",
    createdAt: startedAt,
    durationMs: 0,
    exitCode: 0,
    stdout: "",
    stderr: "",
    report: {
      ...run,
      status: "running",
      startedAt,
      durationMs: 0,
      definedNodes: [],
      registry: [],
      result: { ok: true, data: { errCode: 0, errMessage: "", output: null } },
      nodes: [],
      outputs: [],
      runner: { exitCode: 0, target, resolvedTarget },
    },
  };
}

function createExternal({
  conversationId,
  assistantTarget,
  assistantTargetProjectId,
}: LiveRunOptions): LocalRunExternal | undefined {
  // With none of the three set there is no external object at all; otherwise it has only the keys
  // that are set, and an empty string counts as not set.
  if (!conversationId && !assistantTarget && !assistantTargetProjectId) return undefined;
  return {
    ...(conversationId && { conversationId }),
    ...(assistantTarget && { assistantTarget }),
    ...(assistantTargetProjectId && { assistantTargetProjectId }),
  };
}

/** The run goes on after its user has answered, under the request of the answer. */
export function createResumingWaitingRunRecord(
  record: LiveRunRecord,
  executionRequestId: string,
): LiveRunRecord {
  // The request id of the open question is passed on to find its nodes; the question itself is
  // then cleared in the record and in the report.
  const { pendingUserInput, report } = record;
  const nodes = reopenAskingNodes(report.nodes, pendingUserInput?.requestId);
  return {
    ...createInMemoryLocalRunRecord(record),
    clientRequestId: executionRequestId,
    status: "running",
    pendingUserInput: undefined,
    report: { ...report, nodes, status: "running", pendingUserInput: undefined },
  };
}

/** Without the mark of a stored record: what is changed here is not what the store holds. */
export function createInMemoryLocalRunRecord(record: LiveRunRecord): LiveRunRecord {
  // The copy is shallow: the passed record keeps its mark, and both share the same report object.
  const { localReportStored: _stored, ...live } = record;
  return live;
}
