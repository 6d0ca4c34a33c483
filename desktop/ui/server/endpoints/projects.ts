/*
 * Describes the requests for a project's life on the server: making it, changing its card and
 * info, uploading a package, preparing and publishing it, and granting other projects its data.
 * The builders send nothing themselves; each returns an Exchange, and an id in its address is
 * escaped, so one with a slash stays a single segment. An upload answers with a job whose jobId
 * getPreparation takes to ask how the work stands. Only the list of projects gets a time limit
 * here; the others carry at most the signal of their caller.
 */
import type { ProjectCardMetadata } from "@orvanta/shared/project-card";
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import type { PreparationStage } from "../../model/publishing/index.ts";
import type {
  ServerWorkflowSummary,
  WorkflowVersionEntry,
  WorkflowVersionExecutionTargets,
} from "../../model/projects/index.ts";
import {
  createFileNameHeader,
  limitWait,
  path,
  withJson,
  withQuery,
  type Cancellable,
  type Exchange,
} from "../exchange.ts";

export interface WorkflowVersionSummary {
  /** The project's. */
  name: string;
  latest: string | null;
  nextVersion: string;
  versions: WorkflowVersionEntry[];
}

/** The work between the upload of a package and a draft that can run. */
export interface ServerPreparationJob {
  jobId: string;
  workflowId: string;
  status: "queued" | "preparing" | "success" | "failed";
  stage: PreparationStage;
  failureReason?: string;
  /** Present on success. */
  result?: { executionTargets?: WorkflowVersionExecutionTargets };
  executionTargets?: WorkflowVersionExecutionTargets;
  createdAt: string;
  startedAt?: string;
  endedAt?: string;
}

/** A project whose data a board reads. */
export interface ProjectDependencyStatus {
  dependency: WorkflowProjectDependencyLock;
  projectName?: string;
  /** Whether the server has it. */
  projectAvailable: boolean;
  sourceDownloadAllowed?: boolean;
  /** Whether the account may say who reads its data. */
  dataGrantManageAllowed?: boolean;
  /** Whether the board may read what it declares. */
  dataAuthorized: boolean;
  dataInitialized: boolean;
}

export interface PublishOptions extends Cancellable {
  /**
   * publish fills in "bundled" where this is left out, so the server is told a mode either way.
   */
  sourceMode?: "bundled" | "source";
  executionTargets?: WorkflowVersionExecutionTargets;
}

/** A project is named by its id on the server. */
export const projectEndpoints = {
  /** 403 comes from a key that may not list projects. */
  listWorkflows: (options: Cancellable = {}): Exchange<ServerWorkflowSummary[]> => ({
    path: "/api/workflows",
    signal: limitWait(options),
  }),
  /** One with an id is created under it, or confirmed where it is there already. */
  createWorkflowProject: (
    payload: {
      workflowId?: string;
      name: string;
      projectType: WorkflowProjectType;
      projectCard?: ProjectCardMetadata;
      visibility?: string;
    },
    { signal }: Cancellable = {},
  ): Exchange<{ workflowId: string; workflowName: string; visibility: string }> => ({
    path: "/api/workflows",
    ...withJson("POST", payload),
    signal,
  }),
  /** The answer becomes the card's `iconUrl`. */
  uploadProjectCardImage: (
    workflow: string,
    image: Blob,
    { signal }: Cancellable = {},
  ): Exchange<{ url: string }> => ({
    path: path`/api/workflows/${workflow}/project-card-image`,
    method: "POST",
    body: image,
    headers: { "Content-Type": "image/webp" },
    signal,
  }),
  // The card is wrapped in a field projectCard on its way out, while the answer is the bare card.
  updateWorkflowProjectCard: (
    workflow: string,
    projectCard: ProjectCardMetadata,
    { signal }: Cancellable = {},
  ): Exchange<ProjectCardMetadata> => ({
    path: path`/api/workflows/${workflow}/project-card`,
    ...withJson("PUT", { projectCard }),
    signal,
  }),
  // Only the two named fields go into the body, so further ones on the argument don't reach the
  // server.
  updateWorkflowProjectInfo: (
    workflow: string,
    { name, projectInfo }: { name: string; projectInfo: WorkflowProjectInfo },
    { signal }: Cancellable = {},
  ): Exchange<{ name: string; projectInfo: WorkflowProjectInfo }> => ({
    path: path`/api/workflows/${workflow}/project-info`,
    ...withJson("PUT", { name, projectInfo }),
    signal,
  }),
  // Unlike createWorkflowProject it needs the id of a project, as that is part of the address.
  createWorkflow: (workflow: string, files: object[]): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/init`,
    ...withJson("POST", { files }),
  }),
  // The payload goes out as it is given; its type, object, lets the compiler check none of its
  // fields.
  cloneWorkflow: (workflow: string, payload: object): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/clone`,
    ...withJson("POST", payload),
  }),
  updateWorkflowInfo: (workflow: string, payload: object): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/info`,
    ...withJson("PATCH", payload),
  }),
  deleteWorkflow: (workflow: string): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}`,
    method: "DELETE",
  }),

  listVersions: (workflow: string): Exchange<WorkflowVersionSummary> => ({
    path: path`/api/workflows/${workflow}/versions`,
  }),
  // The file itself is the body, so its name and the targets travel beside it. Without targets the
  // query holds fileName alone, as withQuery drops undefined and an empty list; two desktop
  // platforms give desktopPlatform twice. The header takes the name through createFileNameHeader,
  // which turns "Tür.zip" into T%C3%BCr.zip.
  uploadPackage: (
    workflow: string,
    file: File,
    targets?: WorkflowVersionExecutionTargets,
  ): Exchange<ServerPreparationJob> => ({
    path: withQuery(path`/api/workflows/${workflow}/package`, {
      fileName: file.name,
      serverRuntime: targets?.server,
      desktopPlatform: targets?.desktop ?? [],
    }),
    method: "POST",
    body: file,
    headers: {
      "Content-Type": "application/octet-stream",
      "x-workflow-package-name": createFileNameHeader(file),
    },
  }),
  getPreparation: (
    workflow: string,
    jobId: string,
    { signal }: Cancellable = {},
  ): Exchange<ServerPreparationJob> => ({
    path: path`/api/workflows/${workflow}/preparations/${jobId}`,
    signal,
  }),
  // Serves a caller that holds no jobId: "latest" stands in its place in the address.
  getLatestPreparation: (
    workflow: string,
    { signal }: Cancellable = {},
  ): Exchange<ServerPreparationJob> => ({
    path: path`/api/workflows/${workflow}/preparations/latest`,
    signal,
  }),
  // Without options the mode is "bundled" and executionTargets stays undefined, which
  // JSON.stringify leaves out: publish(id, "First") sends
  // {"releaseLog":"First","sourceMode":"bundled"}.
  publish: (
    workflow: string,
    releaseLog: string,
    { signal, sourceMode = "bundled", executionTargets }: PublishOptions = {},
  ): Exchange<{ version: string; nextVersion: string }> => ({
    path: path`/api/workflows/${workflow}/publish`,
    ...withJson("POST", { releaseLog, sourceMode, executionTargets }),
    signal,
  }),
  /** 404 means that the project has no record of what it reads from others. */
  getProjectDependencies: (
    workflow: string,
    target = "draft",
  ): Exchange<{ dependencies: ProjectDependencyStatus[] }> => ({
    path: withQuery(path`/api/workflows/${workflow}/dependencies`, { target }),
  }),
  // The first id is the project whose data is granted, consumerProjectId the one that reads it;
  // swapped, they would grant the opposite way. An empty keyPrefixes is still sent, as an empty
  // list in the body, whereas withQuery would drop it.
  setDataSourceGrant: (
    workflow: string,
    consumerProjectId: string,
    keyPrefixes: string[],
    { signal }: Cancellable = {},
  ): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/data-source-grants/${consumerProjectId}`,
    ...withJson("PUT", { keyPrefixes }),
    signal,
  }),
};
