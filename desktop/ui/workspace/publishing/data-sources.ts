/*
 * Finds out from which other projects a board reads its data, by parsing the `package.json` among
 * the files in the store. The result is either a list of sources or an empty list with a
 * translated reason. `useDataSources` does this for the selected project and passes on just the
 * list, so whoever needs the reason calls `readCurrentKanbanDataSources`.
 */
import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import { parseJsonFile } from "@orvanta/shared/json";
import { readKanbanArtifactConfig, type KanbanDataSource } from "@orvanta/shared/kanban-project";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { useMemo } from "react";
import type { BufferedFile } from "../../model/files/index.ts";
import { useDesktopStore, type DesktopState } from "../../store/index.ts";

interface DeclaredDataSources {
  dataSources: KanbanDataSource[];
  /** Why they can't be used; there are none then. */
  error?: string;
}

/** Whose data a project reads, by its package as it is now. Only a board reads any. */
export function readCurrentKanbanDataSources(
  projectType: WorkflowProjectType | undefined,
  packageFile: BufferedFile | undefined,
  projectId: string,
): DeclaredDataSources {
  const fail = (error: string) => ({ dataSources: [], error });
  // Another kind of project has no sources, and that is no error.
  if (projectType !== "kanban") return { dataSources: [] };
  if (!packageFile) return fail(translateDesktop("kanbanDataSourcePackageMissing"));
  if (packageFile.encoding === "base64") {
    return fail(translateDesktop("kanbanDataSourcePackageMustBeUtf8"));
  }
  // Broken JSON and a configuration that can't be read both end in the `catch`, with their details
  // in the message.
  try {
    const { dataSources } = readKanbanArtifactConfig(parseJsonFile(packageFile.content));
    // A board must not name itself as a source. One such entry refuses the whole list, even if the
    // others are fine.
    const own = dataSources.find((source) => source.projectId === projectId);
    return own
      ? fail(translateDesktop("kanbanDataSourceSelfReference", { sourceId: own.id }))
      : { dataSources };
  } catch (error) {
    const details = translateOrvantaError(error);
    return fail(translateDesktop("kanbanDataSourceReadFailed", { details }));
  }
}

export function findPackageFile({ files }: Pick<DesktopState, "files">): BufferedFile | undefined {
  // Only the file at the root counts: "sub/package.json" does not match. Backslashes are evened
  // out before comparing.
  return files.find(({ path }) => path.replaceAll("\\", "/") === "package.json");
}

/** Of the open project. It stays the same until the package changes. */
export function useDataSources(projectType: WorkflowProjectType): KanbanDataSource[] {
  const projectId = useDesktopStore((state) => state.selectedWorkflow);
  const packageFile = useDesktopStore(findPackageFile);
  // The list keeps its identity between renders, so effects and memos that depend on it don't run
  // again without need.
  return useMemo(
    () => readCurrentKanbanDataSources(projectType, packageFile, projectId).dataSources,
    [projectType, packageFile, projectId],
  );
}
