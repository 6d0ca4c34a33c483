/** How a project on this machine becomes one that an Orvanta Server knows. */
import { isDeepStrictEqual } from "node:util";
import { createInvalidWorkflowUuidMessage, isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { assertProjectIdIsFree, changeProjectId } from "../id-change.ts";
import { readLocalProjectSummary } from "../read-project.ts";
import {
  assertLocalProjectCapability,
  normalizeServerBindingUrl,
  readRegistry,
  resolveLocalProject,
  updateRegistry,
} from "../registry/index.ts";
import type { LocalProjectServerBinding, LocalProjectSummary } from "../types.ts";

/** Notes to which server project a project will be bound, so that an interrupted binding goes on with it. */
export async function stageLocalProjectServerBinding(
  projectId: string,
  binding: LocalProjectServerBinding,
): Promise<LocalProjectSummary> {
  const wanted = {
    projectId: readWorkflowUuid(binding.projectId, "server workflow id"),
    serverUrl: normalizeServerBindingUrl(binding.serverUrl),
  };
  return updateRegistry((registry) => {
    const project = resolveLocalProject(projectId, registry);
    assertLocalProjectCapability(project, "publish");
    const { serverBinding, pendingServerBinding = wanted } = project;
    if (serverBinding) {
      if (isDeepStrictEqual(serverBinding, wanted)) return project;
      throw new Error("This local project is already bound to another server application.");
    }
    if (!isDeepStrictEqual(pendingServerBinding, wanted)) {
      throw new Error("This local project has an unfinished binding on another server.");
    }
    if (project.id !== wanted.projectId) assertProjectIdIsFree(wanted.projectId, registry);
    const updatedAt = new Date().toISOString();
    const staged = { ...project, pendingServerBinding: wanted, updatedAt };
    registry.projects.set(project.id, staged);
    return staged;
  });
}

/** Gives the project the id of its server project, under which it goes on with all that it has. */
export async function completeLocalProjectServerBinding(
  projectId: string,
): Promise<LocalProjectSummary> {
  const project = resolveLocalProject(projectId, await readRegistry());
  const { pendingServerBinding, serverBinding = pendingServerBinding } = project;
  if (!serverBinding) throw new Error("The local project has no pending server binding.");
  const nextId = pendingServerBinding?.projectId ?? project.id;
  await changeProjectId(project.id, nextId, (record) => ({
    ...record,
    serverBinding,
    pendingServerBinding: undefined,
  }));
  return readLocalProjectSummary(nextId);
}

/**
 * Gives the project the id that a publication has brought. Its binding stays as it is, unless it names the
 * project that the server at `serverUrl` no longer has.
 */
export async function rebindLocalProjectId(
  projectId: string,
  nextWorkflowId: string,
  serverUrl?: string,
): Promise<LocalProjectSummary> {
  const nextId = readWorkflowUuid(nextWorkflowId, "workflow package id");
  const project = resolveLocalProject(projectId, await readRegistry());
  assertLocalProjectCapability(project, "publish");
  const lost = serverUrl && {
    projectId: project.id,
    serverUrl: normalizeServerBindingUrl(serverUrl),
  };
  await changeProjectId(project.id, nextId, (record) =>
    lost && isDeepStrictEqual(record.serverBinding, lost)
      ? { ...record, serverBinding: { ...lost, projectId: nextId } }
      : record,
  );
  return readLocalProjectSummary(nextId);
}

export function readWorkflowUuid(value: string, label: string): string {
  if (!isWorkflowUuid(value)) throw new Error(createInvalidWorkflowUuidMessage(value, label));
  return value.trim();
}
