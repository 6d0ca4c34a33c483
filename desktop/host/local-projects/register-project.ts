import { randomUUID } from "node:crypto";
import path from "node:path";
import type { ExpectedPackageId, ProjectPackageMetadata } from "@orvanta/shared/project-package";
import { updatePackageJson } from "@orvanta/shared/project-files";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { findByFolder, resolveCanonicalWorkspaceDirectory } from "./canonical-directory.ts";
import { adoptPackageId } from "./current-project.ts";
import { listProjectFiles } from "./files/listing.ts";
import { readLocalProjectFileSnapshot } from "./files/snapshot.ts";
import {
  findKnownProject,
  findOriginal,
  isCopyOfBuiltinProject,
  moveProjectData,
} from "./moved-projects.ts";
import { readLocalPackageMetadata } from "./package-metadata.ts";
import {
  createLocalProjectCapabilities,
  nameProject,
  readRegistry,
  setBuiltinProjectMarks,
  updateRegistry,
  type LocalProjectRegistry,
} from "./registry/index.ts";
import { inTurn } from "./turns.ts";
import type {
  LocalProjectFilesResult,
  LocalProjectServerBinding,
  LocalProjectSummary,
  ProjectCopyPurpose,
} from "./types.ts";

/** What the catalog says about a built-in project; it holds over the project's own files. */
export interface BuiltinProjectOptions {
  builtinId: string;
  /** The id of its package, which no other project may have. */
  workflowId?: string;
  name?: string;
  projectType: WorkflowProjectType;
  homeVisible?: boolean;
  dataNamespace?: string;
  requiresLogin?: boolean;
}

interface LocalProjectRegistration {
  serverBinding?: LocalProjectServerBinding;
  /** The id of a project in a new folder. Others keep the id that they have, or get one. */
  localProjectId?: string;
  expectedPackageId?: ExpectedPackageId;
  /** Present for a built-in project alone. */
  builtin?: BuiltinProjectOptions;
}

/** Registers the folder of a valid project, or brings the record of a registered one up to date. */
export async function registerLocalProjectFolder(
  folderPath: string,
  registration: LocalProjectRegistration = {},
): Promise<LocalProjectFilesResult> {
  const { builtin, expectedPackageId } = registration;
  const folder = builtin
    ? path.resolve(folderPath)
    : await resolveCanonicalWorkspaceDirectory(folderPath);
  const { projects, removedProjects } = await readRegistry();
  const known = await findByFolder(projects.values(), folder);
  if (known) await adoptPackageId(known);
  const { packageId } = known ?? (await findByFolder(removedProjects, folder)) ?? {};
  return inTurn(folder, async () => {
    const files = await listProjectFiles(folder);
    const metadata = await readLocalPackageMetadata(folder, expectedPackageId, {
      files,
      trustedProjectType: builtin?.projectType,
      fallbackPackageId: packageId,
    });
    const snapshot = await readLocalProjectFileSnapshot(files);
    // Data of the catalog's projects lies under a name of its own.
    const earlier = !builtin && (await findKnownProject(await readRegistry(), folder, metadata));
    if (earlier) await moveProjectData(earlier, folder);
    const project = await updateRegistry((registry) =>
      addProjectRecord(registry, folder, metadata, registration),
    );
    return { project, ...snapshot };
  });
}

/** Puts a project on record. For use within `updateRegistry`. */
export async function addProjectRecord(
  registry: LocalProjectRegistry,
  folder: string,
  metadata: ProjectPackageMetadata,
  { builtin, serverBinding, localProjectId }: LocalProjectRegistration,
): Promise<LocalProjectSummary> {
  const { projects } = registry;
  const known = await findByFolder(projects.values(), folder);
  const newId = builtin ? undefined : randomUUID();
  const id =
    localProjectId ??
    metadata.packageId ??
    (await findKnownProject(registry, folder, metadata))?.id ??
    newId;
  if (id === undefined) {
    throw new Error("A local registration id is required when package.json.id is empty.");
  }
  // The project that was known in the place of a new folder had been deleted.
  if (localProjectId !== undefined && known && known.id !== id) projects.delete(known.id);

  const previous = projects.get(id);
  const now = new Date().toISOString();
  const origin = builtin ? "builtin" : "user";
  const record: LocalProjectSummary = {
    id,
    ...metadata,
    folderPath: folder,
    dirty: false,
    importedAt: previous?.importedAt ?? now,
    updatedAt: now,
    origin,
    homeVisible: true,
    ...(builtin && {
      builtinId: builtin.builtinId,
      homeVisible: builtin.homeVisible ?? previous?.homeVisible ?? true,
      dataNamespace: builtin.dataNamespace ?? previous?.dataNamespace,
      requiresLogin: builtin.requiresLogin ?? metadata.requiresLogin,
    }),
    capabilities: createLocalProjectCapabilities(origin, metadata.projectType),
    serverBinding: serverBinding ?? previous?.serverBinding,
    assistantLinkedProjectIds: previous?.assistantLinkedProjectIds ?? [],
    assistantLinkedFolderIds: previous?.assistantLinkedFolderIds ?? [],
  };
  projects.set(id, record);
  registry.removedProjects = registry.removedProjects.filter(
    (removed) => removed.id !== id && removed.folderPath !== folder,
  );
  nameProject(id);
  return record;
}

/**
 * Registers a folder that the user chose. A built-in project stays one: as the user's own it would lose sight
 * of its data, and its next update would delete what was written in the folder. A copy of another project
 * needs to be told what it is for.
 */
export async function importLocalProjectFolder(
  folderPath: string,
  copyPurpose?: ProjectCopyPurpose,
): Promise<LocalProjectFilesResult> {
  const folder = await resolveCanonicalWorkspaceDirectory(folderPath);
  const known = await findByFolder((await readRegistry()).projects.values(), folder);
  if (copyPurpose === "own-project" || (!known?.builtinId && isCopyOfBuiltinProject(folder))) {
    await updatePackageJson(folder, (packageJson) => ({ ...packageJson, id: "" }));
  } else if (!copyPurpose) {
    const original = await findOriginal(folder);
    if (original) throw new Error(`${folder} is a copy of the project in ${original.folderPath}.`);
  }
  if (!known?.builtinId) return registerLocalProjectFolder(folder);
  const { builtinId, projectType, homeVisible, dataNamespace, requiresLogin } = known;
  return registerLocalProjectFolder(known.folderPath, {
    builtin: { builtinId, projectType, homeVisible, dataNamespace, requiresLogin },
  });
}

export function registerBuiltinProjectFolder(
  folderPath: string,
  builtin: BuiltinProjectOptions,
): Promise<LocalProjectFilesResult> {
  setBuiltinProjectMarks(builtin);
  return registerLocalProjectFolder(folderPath, { builtin });
}
