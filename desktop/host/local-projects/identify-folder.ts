/** Tells whose folder a folder is. People move, copy, exchange and delete them beside this application. */
import { OrvantaLocalizedError } from "@orvanta/shared/i18n";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { findByFolder } from "./canonical-directory.ts";
import { readPackageIdentity, type PackageIdentity } from "./files/package-json.ts";
import { readRegistry, type LocalProjectRegistry, type RemovedProject } from "./registry/index.ts";
import type { LocalProjectSummary } from "./types.ts";

/** One on the list, or one that has left it. */
export type KnownProject = RemovedProject;

type FolderIdentity = (
  | { kind: "new"; project?: undefined }
  /** A project that is on record there, one from elsewhere, or the copy of this one. */
  | { kind: "known" | "moved" | "copy"; project: KnownProject }
) & {
  /** The one that has been there so far. */
  previous?: KnownProject;
};

/**
 * The package's id tells, and without one its name. A project stays in its folder while its package is edited,
 * until another one that is on record lies there.
 */
export async function identifyFolder(
  registry: LocalProjectRegistry,
  folder: string,
  found: PackageIdentity = { packageId: null },
): Promise<FolderIdentity> {
  const inPlace = listKnownProjects(registry).filter(({ isDisplaced }) => !isDisplaced);
  const previous = await findByFolder(inPlace, folder);
  const project = findProject(registry, found, previous);
  if (!project) return { kind: "new", previous };
  // Several may be on record for the folder.
  const isHere = inPlace.includes(project) && (await findByFolder([project], folder)) !== undefined;
  if (isHere) return { kind: "known", project, previous };
  const isCopy =
    (registry.projects.has(project.id) && isInOwnFolder(registry, project)) ||
    hasGotIdBack(registry, found, previous);
  return { kind: isCopy ? "copy" : "moved", project, previous };
}

/**
 * Fails where another project lies in the folder by now: it would get the runs and values of this one. A copy that
 * has got the id of its original back can be read and edited all the same.
 */
export async function assertFolderHolds(
  { id, packageId, name, folderPath, isDisplaced }: LocalProjectSummary,
  { mayBeCopy = false, found = readPackageIdentity(folderPath) } = {},
): Promise<void> {
  // What else is wrong with the package, its readers say.
  if (!found) return;
  if (!isDisplaced && found.packageId === packageId && found.name === name) return;
  const { kind, project } = await identifyFolder(await readRegistry(), folderPath, found);
  if (project?.id === id || (!isDisplaced && (kind === "new" || (kind === "copy" && mayBeCopy)))) {
    return;
  }
  if (kind === "copy" && !isDisplaced) {
    const values = { folder: folderPath, original: project.folderPath };
    throw new OrvantaLocalizedError(
      `${values.folder} holds the same project as ${values.original}. Open the folder again, and choose what it is to be.`,
      { namespace: "desktop", key: "localFolderHoldsCopy", values },
    );
  }
  throw new OrvantaLocalizedError(
    `Another project lies in ${folderPath} now. Open the folder of “${name}” where it is now.`,
    { namespace: "desktop", key: "localFolderTaken", values: { folder: folderPath, name } },
  );
}

/** Whether a package that has this id now may be that of a project which had none, or one of its own. */
export function mayGainPackageId({ packageId }: KnownProject, foundId: string): boolean {
  // An id of the server takes the place of any other; two of them are two projects.
  return packageId === null || (!isWorkflowUuid(packageId) && isWorkflowUuid(foundId));
}

export function listKnownProjects(registry: LocalProjectRegistry): KnownProject[] {
  return [...registry.projects.values(), ...registry.removedProjects];
}

function findProject(
  registry: LocalProjectRegistry,
  { packageId, name }: PackageIdentity,
  previous: KnownProject | undefined,
): KnownProject | undefined {
  const known = listKnownProjects(registry);
  if (packageId !== null) {
    const owner = known.find(({ id }) => id === packageId);
    return owner ?? (previous && mayGainPackageId(previous, packageId) ? previous : undefined);
  }
  if (previous?.name === name) return previous;
  // One that left the list long ago doesn't keep others from taking its name.
  const candidates = previous ? [...registry.projects.values()] : known;
  const away = candidates.filter(
    (project) =>
      project.packageId === null && project.name === name && !isNamedInFolder(registry, project),
  );
  // Where two have the name, nobody knows which of them this is.
  return away.length === 1 ? away[0] : previous;
}

function isInOwnFolder(registry: LocalProjectRegistry, project: KnownProject): boolean {
  const found = project.isDisplaced ? undefined : readPackageIdentity(project.folderPath);
  return found !== undefined && findProject(registry, found, project) === project;
}

/** The same for a project without a package id, by its name alone. */
function isNamedInFolder({ projects }: LocalProjectRegistry, project: KnownProject): boolean {
  const found = project.isDisplaced ? undefined : readPackageIdentity(project.folderPath);
  if (!found || (found.packageId !== null && projects.has(found.packageId))) return false;
  return found.name === undefined || found.name === project.name;
}

/** As git does it to a copy that was opened as a project of its own. */
function hasGotIdBack(
  { projects }: LocalProjectRegistry,
  found: PackageIdentity,
  previous: KnownProject | undefined,
): boolean {
  return (
    found.packageId !== null &&
    previous?.packageId === null &&
    previous.name === found.name &&
    projects.has(previous.id)
  );
}
