/** Reads the packages of project folders, with what the registry knows about them. */
import type { ExpectedPackageId, ProjectPackageMetadata } from "@orvanta/shared/project-package";
import {
  readPackageMetadata,
  type PackageFolderOptions,
} from "@orvanta/shared/project-package/folder";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { listProjectFiles, type ListedFile } from "./files/listing.ts";
import { readPackageId } from "./files/package-json.ts";
import { findBuiltinProjectMarks } from "./builtin-marks.ts";
import { readSourceFacts } from "./source-facts.ts";
import type { LocalProjectSummary } from "./types.ts";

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

/**
 * The package must have the id that is on record, or the one that the project is about to get. One that
 * it has gained since then is not told before the project goes on under it.
 */
export async function readRegisteredProjectPackageMetadata(
  project: LocalProjectSummary,
  files?: readonly ListedFile[],
): Promise<ProjectPackageMetadata> {
  const { folderPath, origin, projectType, packageId } = project;
  const foundId = readPackageId(folderPath);
  const isGained = foundId !== undefined && isGainedPackageId(project, foundId);
  const isExpected = isGained || foundId === readNextPackageId(project);
  const metadata = await readLocalPackageMetadata(folderPath, isExpected ? foundId : packageId, {
    files,
    trustedProjectType:
      origin === "builtin"
        ? (findBuiltinProjectMarks(project)?.projectType ?? projectType)
        : undefined,
    fallbackProjectType: projectType,
    fallbackPackageId: packageId,
  });
  return isGained ? { ...metadata, packageId } : metadata;
}

/** The id of a project's package, if it has got one since the project was registered. */
export function findGainedPackageId(project: LocalProjectSummary): string | undefined {
  const packageId = readPackageId(project.folderPath);
  return packageId !== undefined && isGainedPackageId(project, packageId) ? packageId : undefined;
}

/** An id of the server takes the place of any other; two of them are two projects. */
function isGainedPackageId(project: LocalProjectSummary, foundId: string): boolean {
  const { origin, packageId } = project;
  if (origin === "builtin" || foundId === readNextPackageId(project)) return false;
  return packageId === null || (!isWorkflowUuid(packageId) && isWorkflowUuid(foundId));
}

function readNextPackageId({ id, pendingServerBinding }: LocalProjectSummary): string {
  return pendingServerBinding?.projectId ?? id;
}
