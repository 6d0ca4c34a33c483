/** The records of projects and folders that the host hands to the page and to its own other parts. */
import type { OrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { ProjectCardMetadata } from "@orvanta/shared/project-card";
import type { ProjectGroupMember, ProjectGroupRole } from "@orvanta/shared/project-groups";
import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { WorkspaceTarget } from "../store/types.ts";

export type { WorkspaceTarget };

export type LocalProjectOrigin = "user" | "builtin";

/** What the user may do with a project. */
export interface LocalProjectCapabilities {
  run: boolean;
  editSource: boolean;
  updateInfo: boolean;
  publish: boolean;
  remove: boolean;
  copy: boolean;
}

/** The project on an Orvanta Server that a local project belongs to. */
export interface LocalProjectServerBinding {
  /** A UUID. */
  projectId: string;
  /** Normalised, without a final "/". */
  serverUrl: string;
}

/** A project as the registry file keeps it. Times are ISO-8601 texts. */
interface StoredLocalProject {
  /** The key in the registry: the package id where the project has one. */
  id: string;
  /** The `id` of `package.json`; null while it is empty. */
  packageId: string | null;
  /** The ids that it had before. A window that was closed then has kept things under them. */
  formerIds?: string[];
  name: string;
  version: string;
  projectType: WorkflowProjectType;
  folderPath: string;
  /** Tells the folder from another one that has got its name since. */
  folderKey?: string;
  /** Set when another project has been opened there since. This one waits until its own folder is opened. */
  isDisplaced?: true;
  /** The folder after which its stored values are named, where that is not its own: it may have moved. */
  valuesFolder?: string;
  dirty: boolean;
  importedAt: string;
  /** The last change of the record, or the latest edit of a text file of the project. */
  updatedAt: string;
  /** Where the counter of a board's watcher starts. */
  kanbanPreviewRevision?: number;
  origin: LocalProjectOrigin;
  /** The id in the catalog of built-in projects. */
  builtinId?: string;
  /** Whether the home page lists the project. */
  homeVisible: boolean;
  /** Names the data of a built-in project, which does not follow its folder. */
  dataNamespace?: string;
  serverBinding?: LocalProjectServerBinding;
  /** A binding that was begun and not completed yet. */
  pendingServerBinding?: LocalProjectServerBinding;
  /** Projects and folders that the developer assistant may reach from this one. */
  assistantLinkedProjectIds: string[];
  assistantLinkedFolderIds: string[];
}

/** A project with what its `package.json` and sources tell, which is never stored. */
export interface LocalProjectSummary extends StoredLocalProject {
  appCard: ProjectCardMetadata;
  projectInfo: WorkflowProjectInfo;
  /** Whether running the project needs a signed-in server account. */
  requiresLogin: boolean;
  capabilities: LocalProjectCapabilities;
  /** Why the folder holds no valid project now. All else is as it was on record. */
  problem?: LocalProjectProblem;
}

/** An error as a page can show it. */
export interface LocalProjectProblem {
  message: string;
  orvantaI18n?: OrvantaI18nDescriptor;
}

/** An ordinary folder that the user opened beside the projects. */
export interface LocalWorkspaceFolderSummary {
  id: string;
  name: string;
  folderPath: string;
  dirty: boolean;
  importedAt: string;
  updatedAt: string;
  /** A removed folder stays on record, so that opening it again brings back its name and colours. */
  removedAt?: string;
  appCard: { iconColor: string; iconBackgroundColor: string };
  /** Whether the folder can be opened now; never stored. */
  available: boolean;
}

/** "unknown" where the content was not looked at. */
type LocalFilePreview = "text" | "binary" | "too_large" | "unknown";

export interface LocalFileEntry {
  /** Relative to the folder, with "/" between the segments. */
  path: string;
  /** In bytes. */
  size: number;
  /** In milliseconds. Only of a file that was read, and that can't change again without getting another one. */
  changedAt?: number;
  preview: LocalFilePreview;
}

/** What the page has of the files of a project. */
export interface PageFiles {
  /** As they were listed for it. */
  entries: LocalFileEntry[];
  /** The one that the editor shows. Its text is needed, however many data there are. */
  openPath?: string;
}

/** A text that the user has changed. */
export interface EditedTextFile {
  path: string;
  content: string;
  /** What they began with. Where it is given and the file holds something else by now, nothing is saved. */
  base?: string;
}

export interface LocalTextFile {
  path: string;
  content: string;
  size: number;
}

/** What lies in a project's folder. Both lists are sorted by path. */
export interface LocalProjectFileSnapshot {
  /** The text files alone, but for what the page has already or need not have yet. */
  files: LocalTextFile[];
  entries: LocalFileEntry[];
}

export interface LocalProjectFilesResult extends LocalProjectFileSnapshot {
  project: LocalProjectSummary;
}

export interface LocalProjectReplacement extends LocalProjectFilesResult {
  /** The user's own, in whose place a new one would have come. The project's rules keep them from the server. */
  keptFiles: string[];
}

export interface LocalWorkspaceFolderFilesResult extends LocalProjectFileSnapshot {
  folder: LocalWorkspaceFolderSummary;
}

export interface LocalWorkspaceFolderFileResult {
  folder: LocalWorkspaceFolderSummary;
  entry: LocalFileEntry;
  /** Only for a text file. */
  file?: LocalTextFile;
}

/** What a copy of a registered project is to be: a project beside it, or the one that takes its place. */
export type ProjectCopyPurpose = "own-project" | "replacement";

export type LocalWorkspaceOpenResult =
  | { kind: "project"; result: LocalProjectFilesResult }
  /** Nothing is registered yet: the user has to say what the copy is for. */
  | {
      kind: "copy";
      folderPath: string;
      original: Pick<LocalProjectSummary, "name" | "folderPath">;
    }
  | { kind: "folder"; result: LocalWorkspaceFolderFilesResult };

/** The directory behind a `WorkspaceTarget`. */
export type ResolvedWorkspaceTarget = {
  target: WorkspaceTarget;
  id: string;
  name: string;
  folderPath: string;
} & ({ project: LocalProjectSummary } | { folder: LocalWorkspaceFolderSummary });

export interface LocalProjectReadmeAsset {
  path: string;
  mimeType: string;
  size: number;
  dataUrl: string;
}

/** What goes with a project that leaves the list. */
export interface LocalProjectRemoval {
  scheduleCount: number;
  isRunning: boolean;
}

/** What an upload would send. */
export interface LocalProjectUploadSummary {
  workflowIgnoreConfigured: boolean;
  fileCount: number;
  totalBytes: number;
}

export interface ProjectEnvVar {
  key: string;
  value: string;
  source: "custom";
  placeholder?: string;
  exampleValue?: string;
  /** The value is that of `.env.example`, which no run gets. */
  isSuggested?: boolean;
}

/** The environment of a project's runs, as the dialog shows it. */
export interface ProjectEnvConfig {
  workflowId: string;
  workflowName: string;
  target: "dev";
  resolvedTarget: "dev";
  /** Only projects on a server have them. */
  systemVars: [];
  customVars: ProjectEnvVar[];
}

/** What the dialog sends back. */
export interface ProjectEnvPayload {
  systemVars: { key: string; value: string }[];
  customVars: { key: string; value: string }[];
  /** What the dialog has shown. What differs in the file since then, and not in the dialog, stays as it is there. */
  shownVars?: Pick<ProjectEnvVar, "key" | "value" | "exampleValue">[];
}

/** What has changed can't be told. */
export interface FileWatchFailure {
  ok: false;
  errMessage: string;
  orvantaI18n?: OrvantaI18nDescriptor;
}

/**
 * `changedPath` is relative to the project, and empty when the watching itself failed. Whoever shows the files asks
 * for what has changed of them.
 */
export type LocalProjectFilesChangedEvent = { projectId: string; changedPath: string } & (
  { ok: true; result: Pick<LocalProjectFilesResult, "project"> } | FileWatchFailure
);

export type LocalWorkspaceFolderFileChangedEvent = { folderId: string; changedPath: string } & (
  | { ok: true; deleted: false; result: LocalWorkspaceFolderFileResult }
  | { ok: true; deleted: true; folder: LocalWorkspaceFolderSummary }
  | FileWatchFailure
);

/** What the page changes of the text by which a project presents itself. */
export interface LocalProjectInfoUpdate {
  name: string;
  projectInfo: WorkflowProjectInfo;
  /** Left as it is when absent. */
  appCard?: ProjectCardMetadata;
}

/** "download" keeps the ids of the server and binds to it; "copy" makes projects of the user's own. */
export type ServerProjectMode = "download" | "copy";

/** How a server project comes onto this machine. */
interface ServerProjectPlacement {
  mode: ServerProjectMode;
  serverUrl: string;
  /** The name of the new folder. */
  targetDirectoryName: string;
  displayName: string;
  /** Empty for the usual place in the user's documents. */
  preferredParentDir?: string;
}

export interface ServerProject extends ServerProjectPlacement {
  sourceProjectId: string;
  files: WorkflowSourceFile[];
}

/** A board with the workflow projects whose data it reads, as the server delivers them. */
export interface ServerProjectGroup extends ServerProjectPlacement {
  rootProjectId: string;
  rootVersion: string;
  projects: ServerProjectGroupMember[];
  /** The board's dependency lock as it was published. */
  dependencies: unknown;
}

export interface ServerProjectGroupMember extends ProjectGroupMember {
  projectName: string;
}

export interface ProjectGroupMaterializationResult {
  root: LocalProjectFilesResult;
  /** Whether every project that belongs to the group is on this machine now. */
  complete: boolean;
  /** Of the projects that the server withheld, in the order of the lock. */
  missingDependencySourceIds: string[];
  /** In the order in which the server delivered them. */
  projects: {
    sourceProjectId: string;
    sourceId?: string;
    role: ProjectGroupRole;
    /** Whether the project was here before, and was left as it is. */
    alreadyAvailable: boolean;
    result: LocalProjectFilesResult;
  }[];
}
