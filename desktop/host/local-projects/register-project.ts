import { randomUUID } from "node:crypto";
import path from "node:path";
import type { ExpectedPackageId, ProjectPackageMetadata } from "@orvanta/shared/project-package";
import { updatePackageJson } from "@orvanta/shared/project-files";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { readFolderKey, resolveCanonicalWorkspaceDirectory } from "./canonical-directory.ts";
import { adoptPackageId } from "./current-project.ts";
import { listProjectFiles } from "./files/listing.ts";
import { readPackageIdentity } from "./files/package-json.ts";
import { readLocalProjectFileSnapshot } from "./files/snapshot.ts";
import { identifyFolder } from "./identify-folder.ts";
import { readLocalPackageMetadata } from "./package-metadata.ts";
import { chooseValuesFolder, displaceProject } from "./project-places.ts";
import {
  createLocalProjectCapabilities,
  isBuiltinWorkflowId,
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
  /** The id of a project that was made just now. Others keep the id that they have, or get one. */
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
  const { builtin, expectedPackageId, localProjectId } = registration;
  const folder = builtin
    ? path.resolve(folderPath)
    : await resolveCanonicalWorkspaceDirectory(folderPath);
  const found = readPackageIdentity(folder);
  const known =
    localProjectId === undefined
      ? (await identifyFolder(await readRegistry(), folder, found)).project
      : undefined;
  const registered = await inTurn(folder, async () => {
    const files = await listProjectFiles(folder);
    const metadata = await readLocalPackageMetadata(folder, expectedPackageId, {
      files,
      trustedProjectType: builtin?.projectType,
      fallbackPackageId: known?.packageId,
    });
    const snapshot = await readLocalProjectFileSnapshot(files);
    const project = await updateRegistry((registry) =>
      addProjectRecord(registry, folder, metadata, registration),
    );
    return { project, ...snapshot };
  });
  return { ...registered, project: await adoptPackageId(registered.project) };
}

/** Puts a project on record. For use within `updateRegistry`. */
export async function addProjectRecord(
  registry: LocalProjectRegistry,
  folder: string,
  metadata: ProjectPackageMetadata,
  { builtin, serverBinding, localProjectId }: LocalProjectRegistration,
): Promise<LocalProjectSummary> {
  const { projects } = registry;
  const isNew = localProjectId !== undefined;
  const folderKey = readFolderKey(folder);
  const found = { ...metadata, folderKey };
  const { project, previous: replaced } = await identifyFolder(registry, folder, found);
  // Where the package has got an id, all that the project has follows to that afterwards.
  const { packageId } = project && !isNew && !builtin ? project : metadata;
  const newId = builtin ? undefined : randomUUID();
  const id = localProjectId ?? packageId ?? project?.id ?? newId;
  if (id === undefined) {
    throw new Error("A local registration id is required when package.json.id is empty.");
  }
  const valuesFolder = chooseValuesFolder(registry, folder, id, isNew);
  if (replaced && replaced.id !== id) displaceProject(registry, replaced, isNew);

  const previous = projects.get(id);
  const now = new Date().toISOString();
  const origin = builtin ? "builtin" : "user";
  const record: LocalProjectSummary = {
    id,
    ...metadata,
    packageId,
    formerIds: previous?.formerIds,
    folderPath: folder,
    folderKey,
    ...(valuesFolder !== folder && { valuesFolder }),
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
  registry.removedProjects = registry.removedProjects.filter((removed) => removed.id !== id);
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
  const registry = await readRegistry();
  const found = readPackageIdentity(folder);
  const { kind, project, previous, resident } = await identifyFolder(registry, folder, found);
  const builtin = previous && registry.projects.get(previous.id);
  if (builtin?.builtinId) {
    const { builtinId, projectType, homeVisible, dataNamespace, requiresLogin } = builtin;
    return registerLocalProjectFolder(builtin.folderPath, {
      builtin: { builtinId, projectType, homeVisible, dataNamespace, requiresLogin },
    });
  }
  if (copyPurpose === "own-project" || isBuiltinWorkflowId(found?.packageId ?? "")) {
    // It may be one already: git has given a copy its id back, or the package has got the id of another project.
    const isKnown =
      resident?.packageId === null ||
      (resident?.name === found?.name && resident?.id !== project?.id);
    const known = isKnown ? resident : undefined;
    await updatePackageJson(folder, (packageJson) => ({
      ...packageJson,
      id: known?.packageId ?? "",
    }));
    return registerLocalProjectFolder(folder, { localProjectId: known?.id ?? randomUUID() });
  }
  if (kind === "copy" && !copyPurpose) {
    throw new Error(`${folder} is a copy of the project in ${project.folderPath}.`);
  }
  return registerLocalProjectFolder(folder);
}

export function registerBuiltinProjectFolder(
  folderPath: string,
  builtin: BuiltinProjectOptions,
): Promise<LocalProjectFilesResult> {
  setBuiltinProjectMarks(builtin);
  return registerLocalProjectFolder(folderPath, { builtin });
}
