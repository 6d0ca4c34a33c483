/** Reads the packages of projects on record, which must still be theirs. */
import type { ProjectPackageMetadata } from "@orvanta/shared/project-package";
import type { ListedFile } from "./files/listing.ts";
import { readPackageIdentity, type PackageIdentity } from "./files/package-json.ts";
import { assertFolderHolds, mayGainPackageId } from "./identify-folder.ts";
import { readLocalPackageMetadata } from "./package-metadata.ts";
import { findBuiltinProjectMarks } from "./builtin-marks.ts";
import { readRegistry } from "./registry/index.ts";
import type { LocalProjectSummary } from "./types.ts";

/**
 * The package must have the id that is on record, or the one that the project is about to get. One that
 * it has gained since then is not told before the project goes on under it.
 */
export async function readRegisteredProjectPackageMetadata(
  project: LocalProjectSummary,
  files?: readonly ListedFile[],
): Promise<ProjectPackageMetadata & Pick<LocalProjectSummary, "folderKey">> {
  const { folderPath, origin, projectType, packageId } = project;
  const found = readPackageIdentity(folderPath);
  await assertFolderHolds(project, { mayBeCopy: true, found });
  const foundId = found?.packageId ?? null;
  const isGained = found !== undefined && (await isGainedPackageId(project, found));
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
  return { ...metadata, ...(isGained && { packageId }), folderKey: found?.folderKey };
}

/** The id of a project's package, if it has got one since the project was registered. */
export async function findGainedPackageId(
  project: LocalProjectSummary,
): Promise<string | undefined> {
  const found = readPackageIdentity(project.folderPath);
  return found && (await isGainedPackageId(project, found)) ? found.packageId! : undefined;
}

async function isGainedPackageId(
  project: LocalProjectSummary,
  found: PackageIdentity,
): Promise<boolean> {
  const isExpected =
    project.origin === "builtin" ||
    [project.packageId, readNextPackageId(project)].includes(found.packageId);
  return !isExpected && mayGainPackageId(await readRegistry(), project, found);
}

function readNextPackageId({ id, pendingServerBinding }: LocalProjectSummary): string {
  return pendingServerBinding?.projectId ?? id;
}
