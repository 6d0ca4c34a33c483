/** How a project goes on under another id, with all that the page has of it. The host has done the same. */
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { rebindWorkflowConversations } from "../../model/conversations/index.ts";
import {
  readScopeWorkflowId,
  rebindEntrypointScopes,
  replaceReboundLocalProject,
  type ServerWorkflowSummary,
} from "../../model/projects/index.ts";
import {
  clearLocalRunStorageReportsForRebind,
  rebindLocalRunRecordsState,
  rebindSelectedRunRecord,
} from "../../model/runs/index.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { isLocalProjectOpen } from "../record/open-project.ts";
import { storeToolPermissionPolicies } from "../structure/index.ts";
import { followConversationsTo } from "../turns/index.ts";
import { loadOpenProject } from "./load-open-project.ts";

/** One update moves everything; `server` is the project as the server lists it, where that is new. */
export async function moveProject(
  previousId: string,
  project: LocalProjectSummary,
  server?: ServerWorkflowSummary,
): Promise<void> {
  const { id } = project;
  useDesktopStore.setState((state) => ({
    ...createProjectListsPatch(state, {
      localProjects: replaceReboundLocalProject(state.localProjects, previousId, project),
      serverWorkflows: server
        ? [...state.serverWorkflows.filter((known) => known.id !== id), server]
        : state.serverWorkflows,
    }),
    workflowConversations: rebindWorkflowConversations(state.workflowConversations, previousId, id),
    localRunRecords: rebindLocalRunRecordsState(state.localRunRecords, previousId, id),
    localRunStorageReports: clearLocalRunStorageReportsForRebind(
      state.localRunStorageReports,
      previousId,
      id,
    ),
    entrypointDrafts: rebindEntrypointScopes(state.entrypointDrafts, previousId, id),
    toolPermissionPolicies: rebindEntrypointScopes(
      state.toolPermissionPolicies,
      previousId,
      id,
      (there, moved) => ({ ...there, ...moved }),
    ),
    ...(state.selectedWorkflow === previousId && moveOpenProject(state, project)),
    ...(state.projectAction?.key === `local:${previousId}` && {
      projectAction: { ...state.projectAction, key: `local:${id}` },
    }),
    // The developer assistant goes on working on it.
    ...(state.assistantTargetProjectId === previousId && {
      assistantTarget: { kind: "project", projectId: id },
      assistantTargetProjectId: id,
    }),
  }));
  storeToolPermissionPolicies();
  followConversationsTo(previousId, id);
  // Its package has changed, and answers that were on their way under the old id have been dropped.
  if (isLocalProjectOpen(id)) await loadOpenProject();
}

function moveOpenProject(
  { selectedWorkflow, selectedRun }: DesktopState,
  { id, name }: LocalProjectSummary,
): Partial<DesktopState> {
  return {
    selectedWorkflow: id,
    selectedWorkflowName: name,
    selectedRun: rebindSelectedRunRecord(selectedRun, selectedWorkflow, id),
  };
}

/**
 * To be called with all projects as the host has them now, before they are shown. A package may have got its id
 * elsewhere, such as from the terminal, also while this page was closed.
 */
export async function followProjectIds(projects: readonly LocalProjectSummary[]): Promise<void> {
  if (projects.length === 0) return;
  const { localProjects, toolPermissionPolicies, entrypointDrafts } = useDesktopStore.getState();
  const knownIds = new Set([
    ...localProjects.map(({ id }) => id),
    ...Object.keys({ ...toolPermissionPolicies, ...entrypointDrafts }).map(readScopeWorkflowId),
  ]);
  const missingIds = knownIds.difference(new Set(projects.map(({ id }) => id)));
  await Promise.all([...missingIds].map((id) => followProjectId(id, projects)));
}

/** The same when one has changed. */
export async function followChangedProject(project: LocalProjectSummary): Promise<void> {
  const { id, folderPath } = project;
  const others = useDesktopStore
    .getState()
    .localProjects.filter((other) => other.folderPath === folderPath && other.id !== id);
  for (const other of others) await followProjectId(other.id, [project]);
}

/** The host knows whether it is the same project: another one may lie in its folder by now. */
async function followProjectId(
  previousId: string,
  projects: readonly LocalProjectSummary[],
): Promise<void> {
  const id = await window.orvantaDesktop.findCurrentProjectId(previousId).catch(() => previousId);
  const project = projects.find((candidate) => candidate.id === id);
  if (project && id !== previousId) void moveProject(previousId, project);
}
