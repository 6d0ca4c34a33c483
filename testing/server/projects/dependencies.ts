import { readFileSync } from "node:fs";
import path from "node:path";
import { readKanbanArtifactConfig } from "@orvanta/shared/kanban-project";
import {
  createWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLock,
} from "@orvanta/shared/project-dependency-locks";
import type { resolveTarget } from "./store.ts";

/** Whose data a version reads, as only a board does. One that was published alone has no locks yet. */
export function readDependencyLocks({
  project,
  release,
  folder,
}: ReturnType<typeof resolveTarget>): WorkflowProjectDependencyLock[] {
  if (release?.dependencies) return release.dependencies;
  if (project.projectType !== "kanban") return [];
  const packageJson: unknown = JSON.parse(readFileSync(path.join(folder, "package.json"), "utf8"));
  const { dataSources } = readKanbanArtifactConfig(packageJson);
  return createWorkflowProjectDependencyLocks(dataSources, []);
}
