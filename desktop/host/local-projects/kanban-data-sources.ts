import { readFile } from "node:fs/promises";
import path from "node:path";
import {
  readKanbanArtifactConfig,
  type KanbanArtifactConfig,
  type KanbanDataSource,
} from "@orvanta/shared/kanban-project";
import { parsePackageJson } from "@orvanta/shared/project-package";
import type { LocalProjectSummary } from "./types.ts";

/** Both in the order in which the board declares its sources. */
export interface KanbanDataSourceAvailability {
  availableDataSources: KanbanDataSource[];
  missingSourceIds: string[];
}

/** What the package of a board says of its page and of the data that it reads. */
export async function readKanbanBoard(folder: string): Promise<KanbanArtifactConfig> {
  const text = await readFile(path.join(folder, "package.json"), "utf8");
  return readKanbanArtifactConfig(parsePackageJson(text));
}

/** Tells which workflows that a board reads are on this machine, by the ids of their packages. */
export function classifyLocalKanbanDataSources(
  dataSources: readonly KanbanDataSource[],
  projects: readonly LocalProjectSummary[],
): KanbanDataSourceAvailability {
  const isPresent = ({ projectId }: KanbanDataSource) =>
    projects.some(
      (project) => project.projectType === "workflow" && project.packageId === projectId,
    );
  return {
    availableDataSources: dataSources
      .filter(isPresent)
      .map((source) => ({ ...source, keyPrefixes: [...source.keyPrefixes] })),
    missingSourceIds: dataSources.filter((source) => !isPresent(source)).map(({ id }) => id),
  };
}
