/** The server's side of a project: its id there, and its creation. */
import { existsSync } from "node:fs";
import path from "node:path";
import { readTrimmedString } from "@orvanta/shared/json";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { createCliError } from "../cli-error.ts";
import { requirePositional, type ParsedWorkspaceArgs, type ServerConnection } from "./arguments.ts";
import {
  readPackagesIn,
  readWorkflowId,
  readWorkflowPackageContext,
  type WorkflowPackageContext,
} from "./package-context.ts";
import { resolveProjectFolder } from "./repository.ts";
import { fetchApi } from "./server/requests.ts";
import { assertApiOk, isSuccess, reportResult, type ApiResponse } from "./server/response.ts";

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

/**
 * Refuses a copy that was made to begin another project. It has the id of the first one, and would replace it for
 * all who run that. The name on the server alone is no sign: it stays when `package.json` gets another one.
 */
export async function assertIsNoCopy(
  connection: ServerConnection,
  { workflowId, workflowName, workflowDir }: WorkflowPackageContext,
): Promise<void> {
  if (!workflowId) return;
  const namesBeside = (await readPackagesIn(path.dirname(workflowDir)))
    .filter(({ packageJson }) => readWorkflowId(packageJson) === workflowId)
    .map(({ packageJson }) => readTrimmedString(packageJson["name"]))
    .filter((name) => name !== workflowName);
  if (namesBeside.length === 0) return;
  const response = await listServerProjects(connection);
  if (!isSuccess(response)) throw failCreation(response);
  const original = response.data.find(({ id }) => id === workflowId)?.name;
  if (original === undefined || !namesBeside.includes(original)) return;
  throw createCliError("idOfAnotherProject", { original, workflow: workflowName });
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
    throw failCreation(response);
  }
  if (createdId !== workflowId) await bindToServerProject(workflowDir, createdId);
  return createdId;
}

function failCreation(response: ApiResponse): Error {
  reportResult(response);
  return createCliError("projectCreationFailed");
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
  const response = await listServerProjects(connection);
  assertApiOk(response);
  if (!isSuccess(response)) return undefined;
  return response.data.find(({ id }) => id === workflowId)?.projectType;
}

function listServerProjects(connection: ServerConnection) {
  return fetchApi<{ id: string; name: string; projectType: WorkflowProjectType }[]>(
    connection,
    "/api/workflows",
  );
}
