/** Reads the packages of project folders, with what their sources tell. */
import type { ExpectedPackageId, ProjectPackageMetadata } from "@orvanta/shared/project-package";
import {
  readPackageMetadata,
  type PackageFolderOptions,
} from "@orvanta/shared/project-package/folder";
import { listProjectFiles, type ListedFile } from "./files/listing.ts";
import { readSourceFacts } from "./source-facts.ts";

interface LocalPackageOptions extends Omit<PackageFolderOptions, "readSourceFacts"> {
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
