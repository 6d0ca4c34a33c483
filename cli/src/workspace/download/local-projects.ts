/** The projects that lie in a folder already, and where new ones go beside them. */
import { readdir } from "node:fs/promises";
import path from "node:path";
import type { ProjectGroupRole } from "@orvanta/shared/project-groups";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import { createCliError } from "../../cli-error.ts";
import {
  inspectProjectType,
  readPackageJsonFile,
  readPackagesIn,
  readWorkflowId,
  type PackageJson,
} from "../package-context.ts";

const EXPECTED_TYPES = { root: "kanban", dependency: "workflow" } as const;

/** Folders by project id. */
export async function findSiblingProjectsById(parentDir: string): Promise<Map<string, string>> {
  const folders = new Map<string, string>();
  for (const { folder, packageJson } of await readPackagesIn(parentDir)) {
    const { id } = packageJson;
    if (typeof id === "string" && isWorkflowUuid(id) && !folders.has(id)) folders.set(id, folder);
  }
  return folders;
}

/** Refuses a folder in which more than an old state of the project would be lost. */
export async function assertDraftMayReplace(
  folder: string,
  projectId: string,
  projectName: string,
): Promise<void> {
  const names = await readdir(folder).catch(() => []); // It may not exist yet.
  // A repository may have been made for the project already.
  if (names.every((name) => name.startsWith("."))) return;
  const packageFile = path.join(folder, "package.json");
  const packageJson = await readPackageJsonFile(packageFile).catch(() => undefined);
  if (packageJson && readWorkflowId(packageJson) === projectId) return;
  throw createCliError("projectGroupDownloadDirectoryProjectMismatch", {
    projectName: JSON.stringify(projectName),
    path: JSON.stringify(folder),
  });
}

/** Refuses a folder that does not hold the project, or holds one that can't play the role. */
export async function assertDownloadedProjectRole(
  projectDir: string,
  projectId: string,
  role: ProjectGroupRole,
): Promise<PackageJson> {
  const packageJson = await readPackageJsonFile(path.join(projectDir, "package.json"));
  const values = { projectId: JSON.stringify(projectId) };
  if (packageJson.id !== projectId) {
    throw createCliError("projectGroupDownloadedPackageIdMismatch", values);
  }
  const projectType = EXPECTED_TYPES[role];
  if ((await inspectProjectType(projectDir)) !== projectType) {
    throw createCliError("projectGroupDownloadedProjectTypeMismatch", { ...values, projectType });
  }
  return packageJson;
}

/** Turns a project's name, which may be that of a scoped package, into the name of its folder. */
export function createProjectDirectoryName(projectName: string, projectId: string): string {
  const name = projectName
    .normalize("NFC")
    .replace(/^@/, "")
    .replace(/[\\/:*?"<>|\p{Cc}]/gu, "-")
    .replace(/^[.\s]+|[.\s]+$/g, "");
  return name || projectId;
}
