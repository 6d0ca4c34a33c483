import { randomUUID } from "node:crypto";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import {
  createNextVersion,
  hasDraft,
  hasProject,
  listProjects,
  readProject,
  saveProject,
} from "../projects/store.ts";

export const listWorkflows: Endpoint = ({ state }) =>
  listProjects(state).map((project) => ({
    id: project.id,
    name: project.name,
    projectType: project.projectType,
    visibility: "private",
    hasDraft: hasDraft(state, project.id),
    latest: project.versions[0]?.version ?? null,
    versions: project.versions,
    onlineVersions: project.versions,
    nextVersion: createNextVersion(project),
  }));

/** Creates a project, or confirms the one that has the given id. */
export const createWorkflow: Endpoint = async ({ request, state }) => {
  const { name, projectType, workflowId } = (await request.json()) as {
    name: string;
    projectType: WorkflowProjectType;
    workflowId?: string;
  };
  const id = workflowId ?? randomUUID();
  if (!isWorkflowUuid(id)) throw new ApiFailure(400, `"${id}" is no UUID.`);
  if (!hasProject(state, id)) {
    saveProject(state, { id, name, projectType, versions: [], dataSourceGrants: {} });
  }
  return { workflowId: id, workflowName: readProject(state, id).name, visibility: "private" };
};

export const listVersions: Endpoint = ({ params, state }) => {
  const project = readProject(state, params.workflowId!);
  return {
    name: project.name,
    latest: project.versions[0]?.version ?? null,
    nextVersion: createNextVersion(project),
    versions: project.versions,
  };
};

/** Lets another project read the keys that begin with the given prefixes. */
export const setDataSourceGrant: Endpoint = async ({ request, params, state }) => {
  const project = readProject(state, params.workflowId!);
  const { keyPrefixes } = (await request.json()) as { keyPrefixes: string[] };
  project.dataSourceGrants[params.consumerId!] = keyPrefixes;
  saveProject(state, project);
  return { workflowId: project.id, consumerProjectId: params.consumerId, keyPrefixes };
};
