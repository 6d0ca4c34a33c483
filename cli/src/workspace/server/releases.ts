/*
 * Sends the publish requests for a workflow's draft and for a deployment, and makes each answer
 * the command's result. A refusal is printed and sets the exit status but does not throw, so the
 * caller goes on after it.
 */
import type { ServerConnection, SourceMode } from "../arguments.ts";
import type { ExecutionTargets } from "../execution-targets.ts";
import { fetchApi } from "./requests.ts";
import { reportResult } from "./response.ts";

interface Release {
  releaseLog?: string;
  sourceMode?: SourceMode;
  executionTargets?: ExecutionTargets;
}

export async function publishDraft(
  connection: ServerConnection,
  workflowId: string,
  release: Release,
): Promise<void> {
  const address = `/api/workflows/${encodeURIComponent(workflowId)}/publish`;
  reportResult(await fetchApi(connection, address, { method: "POST", body: release }));
}

export async function publishDeployment(
  connection: ServerConnection,
  deploymentId: string,
): Promise<void> {
  const address = `/api/deployments/${encodeURIComponent(deploymentId)}/publish`;
  reportResult(await fetchApi(connection, address, { method: "POST" }));
}
