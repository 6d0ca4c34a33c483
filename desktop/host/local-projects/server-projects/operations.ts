import type {
  LocalProjectFilesResult,
  LocalProjectServerBinding,
  LocalProjectSummary,
  ProjectGroupMaterializationResult,
  ServerProject,
  ServerProjectGroup,
} from "../types.ts";

/** How the projects on this machine and those on an Orvanta Server become each other. */
export interface ServerProjectOperations {
  /** Makes a project that of the server. It goes on with all that it has, under the id of the server. */
  bindLocalProjectToServer(
    projectId: string,
    binding: LocalProjectServerBinding,
  ): Promise<LocalProjectSummary>;
  /** Gives a project another id, which the server has chosen when it was published. */
  rebindLocalProjectId(
    projectId: string,
    nextWorkflowId: string,
    /** Of the server that has given the id. */
    serverUrl?: string,
  ): Promise<LocalProjectSummary>;
  /** Puts a server project into a new folder. */
  materializeServerProject(project: ServerProject): Promise<LocalProjectFilesResult>;
  /** The same for a board together with the projects whose data it reads: all of them or none. */
  materializeServerProjectGroup(
    group: ServerProjectGroup,
  ): Promise<ProjectGroupMaterializationResult>;
}
