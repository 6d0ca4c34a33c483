import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type {
  WorkflowFileReference,
  WorkflowParamResolveRequest,
  WorkflowParamResolveResult,
} from "orvanta";
import type { ServerProjectGroupMember } from "../../../host/local-projects/types.ts";
import type { WorkflowStructureResult } from "../../model/projects/index.ts";
import {
  createFileNameHeader,
  path,
  withJson,
  withQuery,
  type Cancellable,
  type Exchange,
} from "../exchange.ts";

/** `target` is "draft", "latest" or a version; `resolvedTarget` is what was read for it. */
export interface ServerWorkflowFiles {
  workflowId: string;
  workflowName: string;
  target: string;
  resolvedTarget: string;
  files: WorkflowSourceFile[];
}

/** A project with those whose data it reads. */
export interface ProjectGroupDownload {
  rootVersion: string;
  /** False when the account may not see the sources of them all. */
  copyAllowed: boolean;
  projects: ServerProjectGroupMember[];
  dependencies: WorkflowProjectDependencyLock[];
  skippedDependencies: SkippedProjectDependency[];
}

/** A project that the download doesn't hold. */
export interface SkippedProjectDependency {
  dependency: Pick<WorkflowProjectDependencyLock, "sourceId" | "delivery">;
  /** "permission_required", "source_unavailable", or that it is not meant to be held. */
  reason?: string;
  /** Where the user can ask for access. */
  requestUrl?: string;
}

/** What a project consists of, on the server. */
export const fileEndpoints = {
  /** Texts alone, unless all files are wanted. */
  getFiles: (
    workflow: string,
    target: string,
    { includeBinary, signal }: Cancellable & { includeBinary?: boolean } = {},
  ): Exchange<ServerWorkflowFiles> => ({
    path: withQuery(path`/api/workflows/${workflow}/files`, { target, includeBinary }),
    signal,
  }),
  getDownloadableSourceFiles: (
    workflow: string,
    target = "latest",
    platform?: string,
  ): Exchange<unknown> => ({
    path: withQuery(path`/api/workflows/${workflow}/source-files`, { target, platform }),
  }),
  getProjectGroupDownload: (
    workflow: string,
    target = "latest",
    platform?: string,
    { signal }: Cancellable = {},
  ): Exchange<ProjectGroupDownload> => ({
    path: withQuery(path`/api/workflows/${workflow}/project-group-download`, { target, platform }),
    signal,
  }),
  saveDraftFiles: (workflow: string, files: WorkflowSourceFile[]): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/draft/files`,
    ...withJson("PUT", {
      files: files.map(({ path: name, content, encoding }) => ({ path: name, content, encoding })),
    }),
  }),
  /** A file that a user hands to a run. */
  uploadWorkflowFile: (
    workflow: string,
    file: File,
    { conversationId }: { conversationId?: string } = {},
  ): Exchange<WorkflowFileReference[]> => {
    const mimeType = file.type || "application/octet-stream";
    return {
      path: withQuery(path`/api/workflows/${workflow}/files`, {
        fileName: file.name,
        mimeType,
        conversationId,
      }),
      method: "POST",
      body: file,
      headers: { "Content-Type": mimeType, "x-workflow-file-name": createFileNameHeader(file) },
    };
  },

  getStructure: (workflow: string, target: string): Exchange<WorkflowStructureResult> => ({
    path: withQuery(path`/api/workflows/${workflow}/structure`, { target }),
  }),
  /** Of files that are not saved yet. */
  previewStructure: (
    workflow: string,
    files: { path: string; content: string }[],
  ): Exchange<WorkflowStructureResult> => ({
    path: path`/api/workflows/${workflow}/structure/preview`,
    ...withJson("POST", {
      files: files.map(({ path: name, content }) => ({ path: name, content })),
    }),
  }),
  resolveParams: (
    workflow: string,
    target: string,
    request: WorkflowParamResolveRequest,
    { signal }: Cancellable = {},
  ): Exchange<WorkflowParamResolveResult> => ({
    path: path`/api/workflows/${workflow}/params/resolve`,
    ...withJson("POST", { target, ...request }),
    signal,
  }),
  getEnvConfig: (workflow: string, target: string): Exchange<unknown> => ({
    path: withQuery(path`/api/workflows/${workflow}/env`, { target }),
  }),
  saveEnvConfig: (workflow: string, payload: object): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/env`,
    ...withJson("PUT", payload),
  }),
};
