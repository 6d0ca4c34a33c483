/*
 * Lists, creates and changes the projects in the project store. Listing and creating look up the
 * account of the request's key, to show only its projects and to name the owner of a new one.
 * Updates of the info and the card read the stored project, copy it with the new fields and save
 * it whole. The versions of a project are taken to be newest first, so the first one is the latest
 * wherever one is named.
 */
import { randomUUID } from "node:crypto";
import {
  normalizeProjectCardMetadata,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import {
  createDefaultWorkflowProjectInfo,
  type WorkflowProjectInfo,
} from "@orvanta/shared/project-info";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import {
  createNextVersion,
  hasDraft,
  hasProject,
  isMember,
  listProjects,
  readProject,
  saveProject,
} from "../projects/store.ts";
import { keepImage, readOwnKey } from "./account.ts";

export const listWorkflows: Endpoint = ({ request, state }) => {
  const { userId } = readOwnKey({ request, state });
  return listProjects(state)
    .filter((project) => isMember(project, userId))
    .map((project) => {
      const { id, name, projectType, projectCard, projectInfo, versions } = project;
      // Without versions this is undefined, and the entry then has `latest: null`, a download that
      // is not `available`, and the source mode "bundled". With versions 3, 2, 1 it is version 3.
      const [latest] = versions;
      return {
        id,
        name,
        projectType,
        projectCard,
        projectInfo,
        createdAt: project.createdAt,
        updatedAt: project.updatedAt,
        visibility: "private",
        hasDraft: hasDraft(state, id),
        latest: latest?.version ?? null,
        versions,
        onlineVersions: versions,
        nextVersion: createNextVersion(project),
        sourceDownload: {
          allowed: true,
          available: latest !== undefined,
          sourceMode: latest?.sourceMode ?? "bundled",
          target: latest?.version,
        },
      };
    });
};

/** Creates a project, or confirms the one that has the given id. */
export const createWorkflow: Endpoint = async ({ request, state }) => {
  // A client that picks `workflowId` itself may send the same request again: the second time finds
  // the project and changes nothing. Without an id each request makes a new project.
  const { name, projectType, workflowId, projectCard } = (await request.json()) as {
    name: string;
    projectType: WorkflowProjectType;
    workflowId?: string;
    projectCard?: ProjectCardMetadata;
  };
  const id = workflowId ?? randomUUID();
  // Checked before the store sees the id, as it may come straight from the client.
  if (!isWorkflowUuid(id)) throw new ApiFailure(400, `"${id}" is no UUID.`);
  const { userId } = readOwnKey({ request, state });
  // For a project that exists only membership is checked. The name, type and card of the body are
  // ignored, and nothing is saved.
  if (hasProject(state, id)) {
    if (!isMember(readProject(state, id), userId)) {
      throw new ApiFailure(403, "This project belongs to another account.");
    }
  } else {
    // One time for both fields, so a new project has exactly the same `createdAt` and `updatedAt`.
    const now = new Date().toISOString();
    saveProject(state, {
      id,
      name,
      owner: userId,
      projectType,
      projectCard: normalizeProjectCardMetadata(projectCard, projectType),
      projectInfo: createDefaultWorkflowProjectInfo(),
      createdAt: now,
      updatedAt: now,
      versions: [],
      dataSourceGrants: {},
    });
  }
  // The name is read from the store, since an existing project may have another name than the one
  // just sent.
  return { workflowId: id, workflowName: readProject(state, id).name, visibility: "private" };
};

export const updateProjectInfo: Endpoint = async ({ request, params, state }) => {
  const project = readProject(state, params.workflowId!);
  const { name, projectInfo } = (await request.json()) as {
    name: string;
    projectInfo: WorkflowProjectInfo;
  };
  // The stored project is spread first, so owner, versions and grants survive. The body has to
  // hold both fields, as a missing one would overwrite the stored one with undefined.
  saveProject(state, { ...project, name, projectInfo });
  return { name, projectInfo };
};

export const updateProjectCard: Endpoint = async ({ request, params, state }) => {
  const project = readProject(state, params.workflowId!);
  const { projectCard } = (await request.json()) as { projectCard: ProjectCardMetadata };
  // `saveProject` takes a whole project, not a patch, which is why the rest is copied along with
  // the new card.
  saveProject(state, { ...project, projectCard });
  return projectCard;
};

export const uploadProjectCardImage: Endpoint = async ({ request, params, state }) => {
  // The image's name depends only on the project's id, so each upload for a project goes to the
  // same name.
  const { id } = readProject(state, params.workflowId!);
  return { url: await keepImage({ request, state }, `project-${id}`) };
};

/**
 * A project without versions still answers: `latest` is null and `versions` is empty, while
 * `nextVersion` is worked out from the project as in the list of projects.
 */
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
  // The grant is kept with the project that owns the keys, under the id of the one that reads
  // them. The new list replaces the old one: after ["a"] and then ["b"], only "b" is left. To take
  // part of a grant back, send the prefixes that should stay.
  project.dataSourceGrants[params.consumerId!] = keyPrefixes;
  saveProject(state, project);
  return { workflowId: project.id, consumerProjectId: params.consumerId, keyPrefixes };
};
