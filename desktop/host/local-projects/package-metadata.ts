/** Reads the packages of project folders, with what the registry knows about them. */
import type { ExpectedPackageId, ProjectPackageMetadata } from "@orvanta/shared/project-package";
import {
  readPackageMetadata,
  type PackageFolderOptions,
} from "@orvanta/shared/project-package/folder";
import { listProjectFiles, type ListedFile } from "./files/listing.ts";
import { findBuiltinProjectType } from "./registry/builtin-types.ts";
import { readSourceFacts } from "./source-facts.ts";
import type { LocalProjectSummary } from "./types.ts";

export interface LocalPackageOptions extends Omit<PackageFolderOptions, "readSourceFacts"> {
  /** The folder's files, where the caller has listed them already. */
  files?: readonly ListedFile[];
}

export function readLocalPackageMetadata(
  folder: string,
  expectedPackageId: ExpectedPackageId,
  { files, ...options }: LocalPackageOptions = {},
): Promise<ProjectPackageMetadata> {
  return readPackageMetadata(folder, expectedPackageId, {
    ...options,
    readSourceFacts: async () => readSourceFacts(folder, files ?? (await listProjectFiles(folder))),
  });
}

/** The package must have the id that is on record, or the one that the project is about to get. */
export async function readRegisteredProjectPackageMetadata(
  project: LocalProjectSummary,
  files?: readonly ListedFile[],
): Promise<ProjectPackageMetadata> {
  const { folderPath, origin, projectType, packageId, pendingServerBinding } = project;
  const nextId = pendingServerBinding?.projectId ?? project.id;
  const options: LocalPackageOptions = {
    files,
    trustedProjectType:
      origin === "builtin" ? (findBuiltinProjectType(project) ?? projectType) : undefined,
    fallbackProjectType: projectType,
  };
  try {
    return await readLocalPackageMetadata(folderPath, packageId, options);
  } catch (error) {
    if (packageId === nextId) throw error;
    try {
      return await readLocalPackageMetadata(folderPath, nextId, options);
    } catch {
      throw error;
    }
  }
}
