/** The server's side of a project: its id there, and its creation. */
import { existsSync } from "node:fs";
import path from "node:path";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { createCliError } from "../cli-error.ts";
import { requirePositional, type ParsedWorkspaceArgs, type ServerConnection } from "./arguments.ts";
import { readWorkflowPackageContext, type WorkflowPackageContext } from "./package-context.ts";
import { resolveProjectFolder } from "./repository.ts";
import { fetchApi } from "./server/requests.ts";
import { assertApiOk, isSuccess, reportResult } from "./server/response.ts";

/** The first argument is the id itself, or names a local project that is bound to it. */
export async function resolveRemoteWorkflowId(parsed: ParsedWorkspaceArgs): Promise<string> {
  const workflow = requirePositional(parsed, 0, "workflow");
  if (isWorkflowUuid(workflow)) return workflow.trim();
  const folder = resolveProjectFolder(workflow, parsed.options.path);
  if (!existsSync(path.join(folder, "package.json"))) {
    throw createCliError("serverProjectIdNeeded", { folder, workflow });
  }
  const { workflowId } = await readWorkflowPackageContext(workflow, parsed.options.path);
  if (!workflowId) throw createCliError("workflowNotBound", { workflow });
  return workflowId;
}

/** Creates the project on the server, or has it confirmed, and binds the local one to it. */
export async function ensureWorkflowProjectCreated(
  connection: ServerConnection,
  { workflowName, projectType, workflowId, workflowDir }: WorkflowPackageContext,
): Promise<string> {
  const response = await fetchApi<{ workflowId: string }>(connection, "/api/workflows", {
    method: "POST",
    body: { name: workflowName, projectType, workflowId },
  });
  const createdId = response.data?.workflowId;
  // Any other text would unbind the project for good.
  if (!isSuccess(response) || typeof createdId !== "string" || !isWorkflowUuid(createdId)) {
    reportResult(response);
    throw createCliError("projectCreationFailed");
  }
  if (createdId !== workflowId) await bindToServerProject(workflowDir, createdId);
  return createdId;
}

async function bindToServerProject(folder: string, packageId: string): Promise<void> {
  const { changePackageId, readLocalWorkflowName } = await import("orvanta"); // Loaded by now.
  await changePackageId({ folder, workflowName: readLocalWorkflowName(folder), packageId });
}

/** What the server lists for the project; a refused listing fails the command, but doesn't end it. */
export async function readRemoteWorkflowProjectType(
  connection: ServerConnection,
  workflowId: string,
): Promise<WorkflowProjectType | undefined> {
  const response = await fetchApi<{ id: string; projectType: WorkflowProjectType }[]>(
    connection,
    "/api/workflows",
  );
  assertApiOk(response);
  if (!isSuccess(response)) return undefined;
  return response.data.find(({ id }) => id === workflowId)?.projectType;
}
