/** The section `orvanta.kanban` of a kanban project's `package.json`. */
import { isRecord } from "@orvanta/shared/json";
import { parseKanbanDataSources, type KanbanDataSource } from "./data-sources.ts";

export const KANBAN_ARTIFACT_DIR = ".";
export const KANBAN_ENTRY_FILE = "index.html";

const RESERVED_DIRECTORIES = [".git", ".hg", ".svn", "node_modules"];

/** Where a board's page lies and which data it reads. */
export interface KanbanArtifactConfig {
  /** Folder of the board's files, relative to the project; "." is the project itself. */
  artifactDir: string;
  /** The first page, relative to `artifactDir`. */
  entry: string;
  dataSources: KanbanDataSource[];
}

/** "kanban" when a `package.json` declares a board. Other projects declare their type in their sources. */
export function readPackageProjectType(packageJson: unknown): "kanban" | undefined {
  const section = isRecord(packageJson) ? packageJson.orvanta : undefined;
  return isRecord(section) && section.projectType === "kanban" ? "kanban" : undefined;
}

export function readKanbanArtifactConfig(packageJson: unknown): KanbanArtifactConfig {
  if (!isRecord(packageJson)) throw new Error("package.json root must be an object.");
  if (!isRecord(packageJson.orvanta)) {
    throw new Error("package.json orvanta must be an object for a Kanban project.");
  }
  const { kanban = {} } = packageJson.orvanta;
  if (!isRecord(kanban)) throw new Error("package.json orvanta.kanban must be an object.");

  return {
    artifactDir: readArtifactDir(kanban.artifactDir),
    entry: readEntry(kanban.entry),
    dataSources: parseKanbanDataSources(kanban.dataSources),
  };
}

/** The entry page relative to the project. */
export function createKanbanArtifactEntryPath(
  config: Pick<KanbanArtifactConfig, "artifactDir" | "entry">,
): string {
  return config.artifactDir === "." ? config.entry : `${config.artifactDir}/${config.entry}`;
}

function readArtifactDir(value: unknown = KANBAN_ARTIFACT_DIR): string {
  const field = "orvanta.kanban.artifactDir";
  const path = normalizePath(value, field);
  if (path !== ".") assertProjectPath(path, field);
  return path;
}

function readEntry(value: unknown = KANBAN_ENTRY_FILE): string {
  const field = "orvanta.kanban.entry";
  const path = normalizePath(value, field);
  assertProjectPath(path, field);
  if (!/\.html?$/i.test(path)) {
    throw new Error(`package.json ${field} must point to an HTML file.`);
  }
  return path;
}

function normalizePath(value: unknown, field: string): string {
  if (typeof value !== "string" || value.trim() === "") {
    throw new Error(`package.json ${field} must be a non-empty string.`);
  }
  return value.trim().replaceAll("\\", "/").replace(/\/+$/, "");
}

function assertProjectPath(path: string, field: string): void {
  const segments = path.split("/");
  // An empty first segment is an absolute path.
  const leavesProject = segments.some((segment) => ["", ".", ".."].includes(segment));
  if (leavesProject || /^[a-zA-Z]:/.test(path) || path.includes("\0")) {
    throw new Error(`package.json ${field} must be a safe project-relative path.`);
  }
  const reserved = segments.find((segment) => RESERVED_DIRECTORIES.includes(segment.toLowerCase()));
  if (reserved !== undefined) {
    throw new Error(`package.json ${field} must not use reserved directory "${reserved}".`);
  }
}
