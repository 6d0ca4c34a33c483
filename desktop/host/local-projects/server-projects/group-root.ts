/** The `package.json` of the board that a project group is made for. */
import { isRecord } from "@orvanta/shared/json";
import { formatPackageJson } from "@orvanta/shared/project-files";
import { parsePackageJson } from "@orvanta/shared/project-package";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { createProjectGroupLocalizedError, explainFailure } from "./group-errors.ts";

function findRootPackageFile(files: readonly WorkflowSourceFile[]): WorkflowSourceFile {
  const file = files.find(({ path }) => path === "package.json");
  if (file && file.encoding === undefined) return file;
  throw createProjectGroupLocalizedError(
    "projectGroupRootPackageMustBeUtf8",
    "Project-group root package.json must be UTF-8 text.",
  );
}

/** The files of a copied board that reads the copies of its data sources, not the originals. */
export function rewriteKanbanProjectGroupDependencies(
  files: readonly WorkflowSourceFile[],
  localIds: ReadonlyMap<string, string>,
): WorkflowSourceFile[] {
  const packageFile = findRootPackageFile(files);
  const content = explainFailure("projectGroupRootDataSourcesInvalid", () =>
    rewriteDataSources(packageFile.content, localIds),
  );
  return files.map((file) => (file === packageFile ? { ...file, content } : file));
}

function rewriteDataSources(packageText: string, localIds: ReadonlyMap<string, string>): string {
  const packageJson = parsePackageJson(packageText);
  if (!isRecord(packageJson) || !isRecord(packageJson.orvanta)) {
    throw new Error("Kanban package orvanta configuration is invalid.");
  }
  const { orvanta } = packageJson;
  // A board that reads nothing but its own data has no such section.
  if (orvanta.kanban === undefined) return packageText;
  if (!isRecord(orvanta.kanban) || !Array.isArray(orvanta.kanban.dataSources)) {
    throw new Error("Kanban project-group root has no data source catalog.");
  }
  const dataSources = orvanta.kanban.dataSources.map((source: unknown) => {
    if (!isRecord(source)) return source;
    const projectId = localIds.get(source.projectId as string) ?? source.projectId;
    return { ...source, projectId };
  });
  const kanban = { ...orvanta.kanban, dataSources };
  return formatPackageJson({ ...packageJson, orvanta: { ...orvanta, kanban } });
}
