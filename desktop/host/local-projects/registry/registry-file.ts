/** The file of all registered projects and folders. It is read afresh each time. */
import { readFile } from "node:fs/promises";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { writeJsonFileAtomically } from "@orvanta/shared/project-files";
import { renamePath } from "@orvanta/shared/rename";
import { isWorkflowProjectType } from "@orvanta/shared/project-types";
import { WORKFLOW_ID_PATTERN } from "@orvanta/shared/workflow-ids";
import { readLocalPackageMetadata } from "../package-metadata.ts";
import { inTurn } from "../turns.ts";
import type { LocalProjectSummary, LocalWorkspaceFolderSummary } from "../types.ts";
import { findBuiltinProjectMarks } from "../builtin-marks.ts";
import { getCurrentProjectId } from "./current-ids.ts";
import { normalizeLocalWorkspaceFolderSummary } from "./folder-record.ts";
import { initializeScopedRegistry, registryPath, UNREADABLE_MARK } from "./location.ts";
import { normalizeLocalProjectSummary } from "./project-record.ts";
import { readRemovedProjects, type RemovedProject } from "./removed-projects.ts";
import {
  readUnfinishedChanges,
  serializeUnfinishedChanges,
  type UnfinishedChanges,
} from "./unfinished-changes.ts";

/** Projects and folders by id, in the order of the file. */
export interface LocalProjectRegistry extends UnfinishedChanges {
  projects: Map<string, LocalProjectSummary>;
  folders: Map<string, LocalWorkspaceFolderSummary>;
  removedProjects: RemovedProject[];
}

interface LoadedRegistry {
  registry: LocalProjectRegistry;
  /** Whether the file held no registry, but something else. */
  isBroken: boolean;
  /** Whether records of an older form were brought up to date, which needs their folders. */
  isMigrated: boolean;
}

/** Without a file, or with a broken one, nothing is registered. One that can't be read now is a failure. */
export async function readRegistry(): Promise<LocalProjectRegistry> {
  const { registry, isMigrated } = await loadRegistry();
  if (isMigrated) {
    await updateRegistry(() => {}).catch((error: unknown) => {
      console.warn("[local-projects] failed to persist registry metadata migration:", error);
    });
  }
  return registry;
}

/**
 * The only way to change the registry. Changes are made one after another, each on what the one
 * before has left, so do all work on files first and then change the records of your own:
 *
 *     await updateRegistry((registry) => registry.projects.delete(projectId));
 */
export function updateRegistry<Result>(
  change: (registry: LocalProjectRegistry) => Result | Promise<Result>,
): Promise<Result> {
  return changeRegistryFile(async () => {
    const { registry, isBroken, isMigrated } = await loadRegistry();
    const before = JSON.stringify(serializeRegistry(registry));
    const result = await change(registry);
    const stored = serializeRegistry(registry);
    if (isMigrated || JSON.stringify(stored) !== before) {
      if (isBroken) await setBrokenFileAside();
      await writeJsonFileAtomically(registryPath(), stored);
    }
    return result;
  });
}

/** For what must edit the file as it is stored. Nothing else changes it meanwhile. */
export function changeRegistryFile<Result>(task: () => Promise<Result>): Promise<Result> {
  return inTurn(registryPath(), task);
}

export function resolveLocalProject(
  projectId: string,
  registry: LocalProjectRegistry,
): LocalProjectSummary {
  const { projects } = registry;
  const project = projects.get(projectId) ?? projects.get(getCurrentProjectId(projectId));
  if (!project) throw new Error(`Local project "${projectId}" is not imported.`);
  return project;
}

async function loadRegistry(): Promise<LoadedRegistry> {
  const text = await readRegistryText();
  const stored = tryParseJson(text ?? "");
  const registry: LocalProjectRegistry = {
    projects: new Map(),
    folders: new Map(),
    removedProjects: isRecord(stored) ? readRemovedProjects(stored.removedProjects) : [],
    ...readUnfinishedChanges(isRecord(stored) ? stored : {}),
  };
  if (!isRecord(stored)) return { registry, isBroken: text !== undefined, isMigrated: false };

  // The oldest files hold nothing but the projects.
  const storedProjects = isRecord(stored.projects) ? stored.projects : stored;
  let isMigrated = false;
  for (const [id, value] of Object.entries(storedProjects)) {
    if (!WORKFLOW_ID_PATTERN.test(id)) continue;
    // In a row: older records need their folders, and the system opens only so many files at once.
    const project = await readStoredProject(value);
    if (!project) continue;
    registry.projects.set(id, project);
    isMigrated ||= !isCurrentRecord(value);
  }

  for (const [id, value] of Object.entries(isRecord(stored.folders) ? stored.folders : {})) {
    const folder = normalizeLocalWorkspaceFolderSummary(value, id);
    if (folder) registry.folders.set(id, folder);
  }
  return { registry, isBroken: false, isMigrated };
}

/** Nothing without a file. */
export async function readRegistryText(): Promise<string | undefined> {
  const file = registryPath();
  try {
    await initializeScopedRegistry(file);
    return await readFile(file, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw new Error(`"${file}" can't be read: ${(error as Error).message}`, { cause: error });
  }
}

function isCurrentRecord(value: unknown): boolean {
  return (
    isRecord(value) && Object.hasOwn(value, "packageId") && isWorkflowProjectType(value.projectType)
  );
}

async function readStoredProject(value: unknown): Promise<LocalProjectSummary | undefined> {
  if (isCurrentRecord(value)) return normalizeLocalProjectSummary(value);
  if (!isRecord(value) || typeof value.folderPath !== "string") return undefined;

  // Older records don't say what the project's own files do.
  const metadata = await readLocalPackageMetadata(value.folderPath, undefined, {
    trustedProjectType: findBuiltinProjectMarks(value)?.projectType,
    fallbackProjectType: isWorkflowProjectType(value.projectType) ? value.projectType : undefined,
  }).catch(() => undefined); // A folder that is no project any more is not registered.
  if (!metadata) return undefined;
  const { packageId = metadata.packageId } = value;
  return normalizeLocalProjectSummary({
    ...value,
    packageId,
    projectType: metadata.projectType,
  });
}

const DERIVED_FIELDS = [
  "appCard",
  "projectInfo",
  "requiresLogin",
  "capabilities",
  "problem",
] as const;

/** The form of the file, without what is looked up afresh each time. */
function serializeRegistry(registry: LocalProjectRegistry) {
  const { projects, folders, removedProjects, ...unfinished } = registry;
  return {
    projects: omitFields(projects, DERIVED_FIELDS),
    folders: omitFields(folders, ["available"]),
    ...(removedProjects.length > 0 && { removedProjects }),
    ...serializeUnfinishedChanges(unfinished),
  };
}

function omitFields<Summary extends object>(
  records: Map<string, Summary>,
  names: readonly (keyof Summary)[],
): Record<string, Partial<Summary>> {
  const omit = (record: Summary) => {
    const stored: Partial<Summary> = { ...record };
    for (const name of names) delete stored[name];
    return stored;
  };
  return Object.fromEntries([...records].map(([id, record]) => [id, omit(record)]));
}

/** Keeps what somebody may still be able to repair. */
async function setBrokenFileAside(): Promise<void> {
  const date = new Date().toISOString().replaceAll(":", "-");
  const aside = registryPath().replace(/\.json$/, `${UNREADABLE_MARK}${date}.json`);
  await renamePath(registryPath(), aside);
  console.warn(`[local-projects] the registry was broken and is kept as ${aside}`);
}
