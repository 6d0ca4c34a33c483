import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { writeJsonFileAtomically } from "@orvanta/shared/project-files";
import {
  changeRegistryFile,
  getCurrentProjectId,
  readRegistryText,
  readRemovedProject,
  readRemovedProjects,
  registryPath,
} from "./registry/index.ts";
import type { LocalProjectOrigin } from "./types.ts";

/** Forgets a project of the user's. Nothing of the project itself is touched. */
export async function removeLocalProjectRegistration(
  givenId: string,
): Promise<{ projectId: string }> {
  const projectId = getCurrentProjectId(givenId);
  if (await removeRawProjectRegistration(projectId, "user")) return { projectId };
  throw new Error(`Local project "${projectId}" is not imported.`);
}

/** The same for a project of the catalog. Answers whether there was one. */
export function removeBuiltinProjectRegistration(projectId: string): Promise<boolean> {
  return removeRawProjectRegistration(projectId, "builtin");
}

/** Works on the file as it is stored, so that a record which can't be read now is not lost with it. */
function removeRawProjectRegistration(
  projectId: string,
  expectedOrigin: LocalProjectOrigin,
): Promise<boolean> {
  return changeRegistryFile(async () => {
    const registry = tryParseJson((await readRegistryText()) ?? "");
    if (!isRecord(registry)) return false;
    const projects = isRecord(registry.projects) ? registry.projects : registry;
    const project = Object.hasOwn(projects, projectId) ? projects[projectId] : undefined;
    const origin = isRecord(project) && (project.origin === "builtin" ? "builtin" : "user");
    if (origin !== expectedOrigin) return false;
    delete projects[projectId];
    const removed = readRemovedProject(project);
    if (removed && origin === "user") {
      const others = readRemovedProjects(registry.removedProjects);
      registry.removedProjects = [...others, removed];
    }
    await writeJsonFileAtomically(registryPath(), registry);
    return true;
  });
}
