import { OrvantaLocalizedError } from "@orvanta/shared/i18n";
import {
  isPackageAvailableFromProject,
  readRequiredPackageDependencyNames,
} from "@orvanta/shared/project-package/folder";
import { takeCurrentProject } from "./current-project.ts";
import { readRegisteredProjectPackageMetadata } from "./registered-package.ts";

/** Refuses a run of a project whose packages are not installed. Nothing is ever installed for it. */
export async function assertLocalProjectDependenciesAvailable(
  projectId: string,
  { signal }: { signal?: AbortSignal } = {},
): Promise<void> {
  assertNotCancelled(signal);
  const project = await takeCurrentProject(projectId);
  await readRegisteredProjectPackageMetadata(project);
  assertNotCancelled(signal);

  const missing: string[] = [];
  for (const name of await readRequiredPackageDependencyNames(project.folderPath)) {
    assertNotCancelled(signal);
    if (!(await isPackageAvailableFromProject(project.folderPath, name))) missing.push(name);
  }
  if (missing.length > 0) throw createMissingError(project.folderPath, missing.join(", "));
}

function assertNotCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new Error("Workflow dependency check cancelled.");
}

function createMissingError(projectPath: string, missing: string): OrvantaLocalizedError {
  const message = [
    "Workflow project dependencies are not installed.",
    `Project: ${projectPath}`,
    `Missing: ${missing}`,
    "Install dependencies manually in this project directory before running it. Orvanta will not install or modify dependencies.",
  ].join("\n");
  return new OrvantaLocalizedError(message, {
    namespace: "desktop",
    key: "localProjectDependenciesMissing",
    values: { projectPath, missing },
  });
}
