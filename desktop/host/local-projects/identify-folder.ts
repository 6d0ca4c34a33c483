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
  /** The one that is on record there. */
  previous?: KnownProject;
  /** The one whose folder it has been, wherever that was. */
  resident?: KnownProject;
};

/**
 * The package's id tells; without one, the folder itself does, and after that its name. A project stays in its folder
 * while its package is edited.
 */
export async function identifyFolder(
  registry: LocalProjectRegistry,
  folder: string,
  found: PackageIdentity = { packageId: null },
): Promise<FolderIdentity> {
  const inPlace = listKnownProjects(registry).filter(({ isDisplaced }) => !isDisplaced);
  const previous = await findByFolder(inPlace, folder);
  const resident = findResident(registry, found, previous);
  const project = findProject(registry, found, previous);
  if (!project) return { kind: "new", previous, resident };
  // Several may be on record for the folder.
  const isHere = inPlace.includes(project) && (await findByFolder([project], folder)) !== undefined;
  if (isHere) return { kind: "known", project, previous, resident };
  // Git gives its id back to a copy that was opened as a project of its own.
  const hasGotIdBack = resident?.packageId === null && registry.projects.has(resident.id);
  const isCopy =
    !isFolderOf(project, found) &&
    (hasGotIdBack || (registry.projects.has(project.id) && isInOwnFolder(registry, project)));
  return { kind: isCopy ? "copy" : "moved", project, previous, resident };
}

/**
 * Fails where another project lies in the folder by now: it would get the runs and values of this one. A copy that
 * has got the id of its original back can be read and edited all the same.
 */
export async function assertFolderHolds(
  project: LocalProjectSummary,
  { mayBeCopy = false, found = readPackageIdentity(project.folderPath) } = {},
): Promise<void> {
  const { id, packageId, name, folderPath, folderKey, isDisplaced } = project;
  // What else is wrong with the package, its readers say.
  if (!found) return;
  const isSameFolder = !folderKey || found.folderKey === folderKey;
  const isAsBefore =
    found.packageId === packageId && (packageId !== null || (found.name === name && isSameFolder));
  if (isAsBefore && !isDisplaced) return;
  const {
    kind,
    project: held,
    resident,
  } = await identifyFolder(await readRegistry(), folderPath, found);
  if (held?.id === id) return;
  if (kind === "new" && resident?.id === id) return;
  if (kind === "copy" && (resident ? resident.id === id : !folderKey && !isDisplaced)) {
    if (mayBeCopy) return;
    const values = { folder: folderPath, original: held.folderPath };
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

/** Whether the id of a package that was found may be one that a project has got since it was on record. */
export function mayGainPackageId(
  registry: LocalProjectRegistry,
  project: KnownProject,
  found: PackageIdentity,
): boolean {
  if (found.packageId === null) return false;
  if (project.packageId === null) return true;
  // An id of the server takes the place of any other.
  if (!isWorkflowUuid(found.packageId)) return false;
  if (!isWorkflowUuid(project.packageId)) return true;
  // Two of them are two projects, unless somebody has published this one anew and git has brought it.
  const isKnown = listKnownProjects(registry).some(({ id }) => id === found.packageId);
  return !isKnown && isFolderOf(project, found) && project.name === found.name;
}

export function listKnownProjects(registry: LocalProjectRegistry): KnownProject[] {
  return [...registry.projects.values(), ...registry.removedProjects];
}

function findProject(
  registry: LocalProjectRegistry,
  found: PackageIdentity,
  previous: KnownProject | undefined,
): KnownProject | undefined {
  const known = listKnownProjects(registry);
  const { packageId, name } = found;
  const owner = known.find(({ id }) => id === packageId);
  if (owner) return owner;
  const resident = findResident(registry, found, previous);
  // Of older records, the place tells.
  const unmarked = previous?.folderKey ? undefined : previous;
  if (packageId !== null) {
    const project = resident ?? unmarked;
    return project && mayGainPackageId(registry, project, found) ? project : undefined;
  }
  if (resident) return resident;
  // It may come from another disk. Where two have the name, nobody knows which of them this is, or a copy of.
  const [named, ...others] = known.filter(
    (project) => project.packageId === null && project.name === name,
  );
  if (named && others.length === 0 && !isNamedInFolder(registry, named)) return named;
  return unmarked;
}

function findResident(
  registry: LocalProjectRegistry,
  found: PackageIdentity,
  previous: KnownProject | undefined,
): KnownProject | undefined {
  const candidates = [...(previous ? [previous] : []), ...listKnownProjects(registry)];
  const residents = candidates.filter((project) => isFolderOf(project, found));
  const isNamed = (project?: KnownProject) => (found.name ?? project?.name) === project?.name;
  return residents.find(isNamed) ?? residents[0] ?? (isNamed(previous) ? previous : undefined);
}

/** Whether it is the very folder that a project had, whatever its name is now. */
function isFolderOf(project: KnownProject, { folderKey }: PackageIdentity): boolean {
  return folderKey !== undefined && project.folderKey === folderKey;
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
