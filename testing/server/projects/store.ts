/** The account's projects: a record and the files of the draft and of every version, all on disk. */
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import type { ProjectCardMetadata } from "@orvanta/shared/project-card";
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { ApiFailure } from "../endpoint.ts";
import type { ServerState } from "../state.ts";

/**
 * The content of `project.json`. Readers get a fresh copy parsed from disk, so a change to it
 * lasts only once `saveProject` has written it.
 */
export interface ServerProject {
  id: string;
  name: string;
  /** The user id of the account that made it. */
  owner: string;
  /** Of those who were invited. */
  members?: string[];
  projectType: WorkflowProjectType;
  projectCard: ProjectCardMetadata;
  projectInfo: WorkflowProjectInfo;
  createdAt: string;
  updatedAt: string;
  /** Newest first. */
  versions: ServerProjectVersion[];
  /** The prefixes of the keys that other projects may read, by their ids. */
  dataSourceGrants: Record<string, string[]>;
}

/**
 * One entry of a project's `versions`. Its files lie apart from the record, in the folder that
 * `versionFolder` derives from `version`.
 */
export interface ServerProjectVersion extends ReleaseSettings {
  version: string;
  status: "online";
  publishedAt: string;
  /** A board's, with the versions of the projects that were published with it. */
  dependencies?: WorkflowProjectDependencyLock[];
}

export interface ReleaseSettings {
  releaseLog?: string;
  sourceMode?: "bundled" | "source";
  executionTargets?: ExecutionTargets;
}

export interface ExecutionTargets {
  server: boolean;
  desktop: string[];
}

/**
 * Takes each name in the folder for a project id, so an entry without a valid id or a record fails
 * the whole list with a 404. Before the first save there is no folder, which gives an empty list.
 */
export function listProjects(state: ServerState): ServerProject[] {
  const folder = projectsFolder(state);
  return existsSync(folder) ? readdirSync(folder).map((id) => readProject(state, id)) : [];
}

export function isMember({ owner, members = [] }: ServerProject, userId: string): boolean {
  return owner === userId || members.includes(userId);
}

/**
 * The id is checked before it becomes part of a path; one that is no workflow id counts as a
 * project that does not exist. The record decides, not the folder.
 */
export function hasProject(state: ServerState, id: string): boolean {
  return isWorkflowUuid(id) && existsSync(recordFile(state, id));
}

export function readProject(state: ServerState, id: string): ServerProject {
  if (!hasProject(state, id)) throw new ApiFailure(404, `Workflow "${id}" does not exist.`);
  return JSON.parse(readFileSync(recordFile(state, id), "utf8")) as ServerProject;
}

/**
 * Writes the whole record anew, so callers must pass every field they want to keep. The time of
 * saving replaces the `updatedAt` that was passed in, while the caller's object stays as it was.
 */
export function saveProject(state: ServerState, project: ServerProject): void {
  const file = recordFile(state, project.id);
  mkdirSync(path.dirname(file), { recursive: true });
  const updatedAt = new Date().toISOString();
  writeFileSync(file, JSON.stringify({ ...project, updatedAt }, null, 2));
}

/** Holds the project in a folder of its own, beside the projects that its sources import from. */
export function draftFolder(state: ServerState, id: string): string {
  return path.join(projectsFolder(state), id, "draft");
}

export function hasDraft(state: ServerState, id: string): boolean {
  return existsSync(draftFolder(state, id));
}

/**
 * Freezes the draft as the next version. The draft itself stays, so publishing again without a new
 * upload makes a further version with the same files.
 */
export function publishDraft(
  state: ServerState,
  id: string,
  settings: ReleaseSettings & Pick<ServerProjectVersion, "dependencies">,
): ServerProjectVersion {
  const project = readProject(state, id);
  if (!hasDraft(state, id)) throw new ApiFailure(409, `"${project.name}" has no prepared draft.`);
  const version = createNextVersion(project);
  // The files are copied before the record names the version: if copying fails, the record doesn't
  // list a version that lacks its files.
  cpSync(draftFolder(state, id), versionFolder(state, id, version), { recursive: true });
  const publishedAt = new Date().toISOString();
  const release: ServerProjectVersion = { version, status: "online", publishedAt, ...settings };
  // The new release must come first, since both `createNextVersion` and the target "latest" take
  // the entry at index 0.
  saveProject(state, { ...project, versions: [release, ...project.versions] });
  return release;
}

/**
 * Raises only the last number, and as a number, not as text: "1.4.9" becomes "1.4.10". A project
 * without versions counts from "0.0.0" and so begins with "0.0.1".
 */
export function createNextVersion({ versions: [latest] }: ServerProject): string {
  const [major, minor, patch] = (latest?.version ?? "0.0.0").split(".").map(Number);
  return `${major}.${minor}.${patch! + 1}`;
}

/** Where the sources of "draft", "latest" or a version lie. */
export function resolveTarget(state: ServerState, id: string, target: string) {
  const project = readProject(state, id);
  // Without a prepared draft, "draft" is looked up below like the name of a version, which ends in
  // a 404 when no version is called that. The answer for a draft carries no `release`.
  if (target === "draft" && hasDraft(state, id)) {
    return { project, folder: findProjectFolder(draftFolder(state, id), id) };
  }
  const release =
    target === "latest"
      ? project.versions[0]
      : project.versions.find(({ version }) => version === target);
  if (!release) throw new ApiFailure(404, `"${project.name}" has no version "${target}".`);
  const folder = findProjectFolder(versionFolder(state, id, release.version), id);
  return { project, release, folder };
}

/** A package may hold several projects; the id in its `package.json` tells which one it is. */
export function findProjectFolder(projectsDir: string, id: string): string {
  // A missing folder counts as an empty one, so the caller gets the 400 below instead of an error
  // of the file system.
  const folders = existsSync(projectsDir) ? readdirSync(projectsDir) : [];
  const found = folders
    .map((name) => path.join(projectsDir, name))
    .find((folder) => readPackageId(folder) === id);
  if (!found) throw new ApiFailure(400, `The package holds no project with the id "${id}".`);
  return found;
}

/**
 * Content that is no record gives undefined, which equals no id, so the search in
 * `findProjectFolder` moves on to the next folder.
 */
function readPackageId(folder: string): unknown {
  const packageJson = tryParseJson(readFileSync(path.join(folder, "package.json"), "utf8"));
  return isRecord(packageJson) ? packageJson.id : undefined;
}

function projectsFolder({ dataDir }: ServerState): string {
  return path.join(dataDir, "projects");
}

/**
 * Each project has one folder under its id: `project.json`, `draft` and `versions/<version>` lie
 * side by side in it.
 */
function recordFile(state: ServerState, id: string): string {
  return path.join(projectsFolder(state), id, "project.json");
}

function versionFolder(state: ServerState, id: string, version: string): string {
  return path.join(projectsFolder(state), id, "versions", version);
}
