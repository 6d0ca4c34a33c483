/** All that this folder remembers while the process runs. What has to outlive it stands in the registry. */
import path from "node:path";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";

/** What the host says of itself at its start. */
export interface LocalProjectSettings {
  /** Holds the registry. Absolute, as the other one. */
  readonly userData: string;
  /** The user's own documents. Asked for only when a new project needs a place. */
  readonly documents: string;
  /** Needed where projects get other ids. */
  readonly storedProjects?: StoredProjects;
}

/** Moves all that is stored of a project to another id, or nothing when it fails. */
export type MoveStoredProject = (previousId: string, projectId: string) => Promise<void>;

/** What the host keeps of projects outside of this folder: their runs, conversations and schedules. */
export interface StoredProjects {
  /** Fails while the project runs: until its end, a run remembers things under the id of its start. */
  assertIdle(projectId: string): void;
  /**
   * Holds back whatever would be written of projects meanwhile. Under an id that a project has for a moment
   * only, it would be lost.
   */
  holdWrites<Result>(change: (move: MoveStoredProject) => Promise<Result>): Promise<Result>;
}

/** What the catalog of built-in projects says of one. It holds over what the project's own files declare. */
export interface BuiltinProjectMarks {
  builtinId: string;
  /** The id of its package. */
  workflowId?: string;
  name?: string;
  projectType: WorkflowProjectType;
  requiresLogin?: boolean;
}

interface LocalProjectsState {
  settings?: LocalProjectSettings;
  /** Of a development checkout, which has a registry of its own. */
  registryNamespace: string;
  /** By the ids of the catalog. */
  builtinProjects: Map<string, BuiltinProjectMarks>;
  /** The ids that projects had before, each with the one that came after it. */
  nextIds: Map<string, string>;
  /** The last task that changes a file or folder, by its path. */
  lastTasks: Map<string, Promise<unknown>>;
}

export const state: LocalProjectsState = {
  registryNamespace: "",
  builtinProjects: new Map(),
  nextIds: new Map(),
  lastTasks: new Map(),
};

/** The host calls this at its start, before anybody uses a project. */
export function configureLocalProjects(settings: LocalProjectSettings): void {
  state.settings = settings;
}

export function getUserDataDirectory(): string {
  return getSettings().userData;
}

/** Where new projects go when the user chooses no other place. */
export function getDefaultProjectParent(): string {
  return path.join(getSettings().documents, "workflow-projects");
}

export function getStoredProjects(): StoredProjects {
  const { storedProjects } = getSettings();
  if (!storedProjects) throw new Error("What is stored of projects is not configured.");
  return storedProjects;
}

function getSettings(): LocalProjectSettings {
  if (!state.settings) throw new Error("Local projects are not configured yet.");
  return state.settings;
}
