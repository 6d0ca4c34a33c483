import {
  validateProjectCardMetadata,
  writeProjectCardMetadataToPackageJson,
} from "@orvanta/shared/project-card";
import { updatePackageJson } from "@orvanta/shared/project-files";
import { writeWorkflowProjectInfo } from "@orvanta/shared/project-info";
import { changeProject } from "./current-project.ts";
import { readDisplayName, readPackageId } from "./files/package-json.ts";
import { assertFolderHolds } from "./identify-folder.ts";
import { findGainedPackageId, readRegisteredProjectPackageMetadata } from "./registered-package.ts";
import {
  assertLocalProjectCapability,
  updateProjectRecord,
  withPackageMetadata,
} from "./registry/index.ts";
import type { LocalProjectInfoUpdate, LocalProjectSummary } from "./types.ts";

/** Gives a package that has lost its id the one that is on record. Whoever receives its files needs it. */
export async function restorePackageId(project: LocalProjectSummary): Promise<void> {
  const { folderPath, packageId } = project;
  await assertFolderHolds(project);
  if (packageId === null || readPackageId(folderPath) !== undefined) return;
  await updatePackageJson(folderPath, (packageJson) => ({ ...packageJson, id: packageId }));
}

/** Writes what a project says of itself into its `package.json`. */
export async function updateLocalProjectInfo(
  projectId: string,
  { name: givenName, projectInfo, appCard }: LocalProjectInfoUpdate,
): Promise<LocalProjectSummary> {
  const name = readDisplayName(givenName);
  if (appCard) validateProjectCardMetadata(appCard);

  return changeProject(projectId, async (project) => {
    assertLocalProjectCapability(project, "updateInfo");
    const { folderPath, packageId } = project;
    // One that the package has got since is not this one's to take away.
    const presentId = (await findGainedPackageId(project)) ?? packageId;
    await updatePackageJson(folderPath, (packageJson) => {
      const identity = { ...packageJson, id: presentId ?? "", name };
      const described = writeWorkflowProjectInfo(identity, projectInfo);
      return appCard ? writeProjectCardMetadataToPackageJson(described, appCard) : described;
    });
    // On some disks, nothing but id and name tells by now that it is still the same folder.
    const renamed = {
      ...project,
      name,
      packageId: presentId,
      ...(presentId === null && { folderKey: undefined }),
    };
    const metadata = await readRegisteredProjectPackageMetadata(renamed);
    return updateProjectRecord(project, (record) => ({
      ...withPackageMetadata(record, { ...metadata, packageId }),
      updatedAt: new Date().toISOString(),
    }));
  });
}
