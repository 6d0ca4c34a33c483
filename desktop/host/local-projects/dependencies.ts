/*
 * Checks, before a run, that each package a project requires can be found from its folder, and
 * ends in one localized error naming all that can't. The project is looked up and its metadata
 * read first; then the names are tried one by one, with a look at the abort signal between the
 * steps.
 */
import { OrvantaLocalizedError } from "@orvanta/shared/i18n";
import {
  isPackageAvailableFromProject,
  linkOwnPackages,
  readRequiredPackageDependencyNames,
} from "@orvanta/shared/project-package/folder";
import { takeCurrentProject } from "./current-project.ts";
import { readRegisteredProjectPackageMetadata } from "./registered-package.ts";

/** Refuses a run of a project whose packages are not installed. None but our own are ever installed for it. */
export async function assertLocalProjectDependenciesAvailable(
  projectId: string,
  { signal }: { signal?: AbortSignal } = {},
): Promise<void> {
  assertNotCancelled(signal);
  const project = await takeCurrentProject(projectId);
  const { folderPath } = project;
  await readRegisteredProjectPackageMetadata(project);
  assertNotCancelled(signal);

  const missing: string[] = [];
  for (const name of await readRequiredPackageDependencyNames(folderPath)) {
    assertNotCancelled(signal);
    if (await isPackageAvailableFromProject(folderPath, name)) continue;
    linkOwnPackages(folderPath); // So that npm can install the others.
    // A second look, since linking may have supplied the package. One of our own can pass now,
    // while another's lands in the list.
    if (!(await isPackageAvailableFromProject(folderPath, name))) missing.push(name);
  }
  if (missing.length > 0) throw createMissingError(folderPath, missing.join(", "));
}

/**
 * The awaited calls aren't given the signal, so an abort takes effect at the next of these checks.
 */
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
