import type { WorkspaceTarget } from "./target.ts";

/** A directory that the assistant may reach. */
export interface DeveloperAssistantAccessibleRoot {
  target: WorkspaceTarget;
  name: string;
  /** The real path: no part of it is a link. */
  rootPath: string;
  /** How many links lead there from what the assistant works on. */
  depth: number;
  /** "primary" for what the assistant works on. */
  role: "primary" | "linked";
}

/** A link that can't be followed. */
export interface DeveloperAssistantLinkWarning {
  code:
    | "project_not_imported"
    | "project_not_editable"
    | "path_unavailable"
    | "manifest_invalid"
    | "folder_not_registered";
  /** Whether a board reads the project's data, or the user has chosen the link. */
  relation: "kanban-data-source" | "manual";
  /** The project that holds the link. */
  source: WorkspaceTarget;
  /** Absent where the links themselves can't be read. */
  target?: WorkspaceTarget;
  message: string;
}

/** What the developer assistant may reach when it works on a project. */
export interface DeveloperAssistantLinks {
  projectId: string;
  directManualProjectIds: string[];
  directManualFolderIds: string[];
  /** Projects whose data the board reads. */
  directAutomaticProjectIds: string[];
  /** The project itself comes first. */
  accessibleRoots: DeveloperAssistantAccessibleRoot[];
  warnings: DeveloperAssistantLinkWarning[];
}
