import type {
  LocalProjectSummary,
  LocalWorkspaceFolderSummary,
  WorkspaceTarget,
} from "../../../host/local-projects/types.ts";
import type { PublishProgress } from "../../model/publishing/index.ts";
import type {
  ProjectSource,
  ProjectSummary,
  ServerWorkflowSummary,
  WorkflowVersionEntry,
} from "../../model/projects/index.ts";

/** What is being done to a project; views compare key and action to show which one is busy. */
export interface ProjectActionState {
  /** "local:", "server:" or "folder:", and the id. */
  key: string;
  action:
    | "bind-server"
    | "clone"
    | "download-server"
    | "copy-server"
    | "edit-info"
    | "delete"
    | "save"
    | "refresh"
    | "pull-code"
    | "run"
    | "publish";
  /** Of a download or a copy. */
  stage?: "downloading" | "writing";
}

/** All projects and folders, and the one of them that is open. */
export interface ProjectsRecord {
  localProjects: LocalProjectSummary[];
  /** Whether the list above has been read; until then nobody knows that it is empty. */
  localProjectsHydrated: boolean;
  localWorkspaceFolders: LocalWorkspaceFolderSummary[];
  serverWorkflows: ServerWorkflowSummary[];
  /** Whether the list above is what the server has; it is empty as long as it is not. */
  serverWorkflowsStatus: "unread" | "read" | "failed";
  /** Of both lists; every update that changes one of them changes this with it. */
  workflows: ProjectSummary[];
  /** The projects that the server itself can't load. */
  workflowLoadIssues: { workflowId: string; workflowName: string; message: string }[];
  projectAction: ProjectActionState | null;
  /** Of the running publishing, or of the last one while it is shown. */
  publishProgress: PublishProgress | null;

  /** The id of the open project; empty while none or a folder is open. */
  selectedWorkflow: string;
  selectedWorkspaceFolderId?: string;
  /** Of the open project or folder. */
  selectedWorkflowName: string;
  selectedProjectSource: ProjectSource;
  /** "dev" on this machine; on the server a version, "draft" or "latest". */
  selectedTarget: string;
  versions: WorkflowVersionEntry[];
  latestVersion: string | null;
  /** What the next publishing is called. */
  nextVersion: string;
  /** What the developer assistant works on. */
  assistantTarget?: WorkspaceTarget;
  assistantTargetProjectId?: string;
}

export const NO_PROJECT = {
  selectedWorkflow: "",
  selectedWorkflowName: "",
  selectedProjectSource: "local",
  selectedTarget: "dev",
  versions: [],
  latestVersion: null,
  nextVersion: "0.0.1",
} satisfies Partial<ProjectsRecord>;

export const initialProjects: ProjectsRecord = {
  localProjects: [],
  localProjectsHydrated: false,
  localWorkspaceFolders: [],
  serverWorkflows: [],
  serverWorkflowsStatus: "unread",
  workflows: [],
  workflowLoadIssues: [],
  projectAction: null,
  publishProgress: null,
  ...NO_PROJECT,
};
