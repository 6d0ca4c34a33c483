/** Changes of single project records. */
import { isDeepStrictEqual } from "node:util";
import type { LocalProjectSummary } from "../types.ts";
import { normalizeAssistantLinkedProjectIds } from "./project-record.ts";
import { updateRegistry, type LocalProjectRegistry } from "./registry-file.ts";

export interface RefreshedProject {
  /** The record as it was read. */
  registered: LocalProjectSummary;
  /** The same project as its files describe it. */
  current: LocalProjectSummary;
}

/** Keeps what was read from folders. A record that was written meanwhile is newer and stays. */
export function storeRefreshedProjects(refreshed: readonly RefreshedProject[]): Promise<void> {
  return updateRegistry(({ projects }) => {
    for (const { registered, current } of refreshed) {
      const stored = projects.get(registered.id);
      if (isDeepStrictEqual(stored, registered)) projects.set(registered.id, current);
    }
  });
}

/** Changes fields of a record. A project that was removed meanwhile stays so, and is answered all the same. */
export function updateProjectRecord(
  project: LocalProjectSummary,
  change: (project: LocalProjectSummary) => LocalProjectSummary,
): Promise<LocalProjectSummary> {
  return updateRegistry(({ projects }) => {
    const stored = projects.get(project.id);
    const updated = change(stored ?? project);
    if (stored) projects.set(project.id, updated);
    return updated;
  });
}

/** Keeps the links of other projects to one whose id changes. For use within `updateRegistry`. */
export function rewriteDeveloperAssistantLinkedProjectId(
  { projects }: LocalProjectRegistry,
  previousId: string,
  nextId: string,
): void {
  for (const [id, project] of projects) {
    const linkedIds = project.assistantLinkedProjectIds;
    if (!linkedIds.includes(previousId)) continue;
    const assistantLinkedProjectIds = normalizeAssistantLinkedProjectIds(
      linkedIds.map((linkedId) => (linkedId === previousId ? nextId : linkedId)),
    );
    projects.set(id, { ...project, assistantLinkedProjectIds });
  }
}
