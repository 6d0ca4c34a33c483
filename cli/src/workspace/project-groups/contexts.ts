/** A project group: a board together with the workflow projects whose data it reads. */
import path from "node:path";
import { readKanbanArtifactConfig, type KanbanDataSource } from "@orvanta/shared/kanban-project";
import {
  createWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLock,
} from "@orvanta/shared/project-dependency-locks";
import { createCliError } from "../../cli-error.ts";
import { readWorkflowPackageContext, type WorkflowPackageContext } from "../package-context.ts";

/** The context of a project that the server knows. */
type BoundPackageContext = WorkflowPackageContext & { workflowId: string };

export interface ProjectGroupContexts {
  root: BoundPackageContext;
  /** Each project once, in the order in which the options first name it. */
  dependencies: BoundPackageContext[];
  /** One for each data source that the board declares. */
  locks: WorkflowProjectDependencyLock[];
}

export interface ProjectGroupOptions {
  workflowArg: string;
  sourcePath?: string;
  /** Each a source id, "=" and the folder of the project that provides the source. */
  dependencyOptions: readonly string[];
}

export async function readProjectGroupContexts({
  workflowArg,
  sourcePath,
  dependencyOptions,
}: ProjectGroupOptions): Promise<ProjectGroupContexts> {
  const root = await readWorkflowPackageContext(workflowArg, sourcePath);
  if (root.projectType !== "kanban") throw createCliError("projectGroupRootMustBeKanban");
  if (!isBound(root)) throw createCliError("projectGroupRootIdRequired");

  const { dataSources } = readKanbanArtifactConfig(root.packageJson);
  const ownSource = dataSources.find(({ projectId }) => projectId === root.workflowId);
  if (ownSource) {
    throw createCliError("projectGroupSelfReference", { sourceId: JSON.stringify(ownSource.id) });
  }
  const folders = parseDependencyOptions(dependencyOptions);
  const locks = createWorkflowProjectDependencyLocks(
    dataSources,
    [...folders.keys()].map((sourceId) => ({ sourceId, delivery: "included" })),
  );
  return { root, dependencies: await readDependencies(folders, dataSources), locks };
}

function isBound(context: WorkflowPackageContext): context is BoundPackageContext {
  return context.workflowId !== undefined;
}

/** The project folders by source id. */
function parseDependencyOptions(options: readonly string[]): Map<string, string> {
  const folders = new Map<string, string>();
  for (const option of options) {
    const [, sourceId = "", folder = ""] = /^([^=]*)=([^]*)$/.exec(option) ?? [];
    if (!sourceId.trim() || !folder.trim()) {
      throw createCliError("invalidDependencyOption", { option: JSON.stringify(option) });
    }
    if (folders.has(sourceId.trim())) {
      const values = { sourceId: JSON.stringify(sourceId.trim()) };
      throw createCliError("duplicateDependencySource", values);
    }
    folders.set(sourceId.trim(), path.resolve(folder.trim()));
  }
  return folders;
}

/** One project may provide several sources, but only from one folder. */
async function readDependencies(
  folders: ReadonlyMap<string, string>,
  dataSources: readonly KanbanDataSource[],
): Promise<BoundPackageContext[]> {
  const dependencies = new Map<string, BoundPackageContext>();
  for (const [sourceId, folder] of folders) {
    const { projectId } = dataSources.find(({ id }) => id === sourceId)!;
    const names = { sourceId: JSON.stringify(sourceId), projectId: JSON.stringify(projectId) };
    const context = await readWorkflowPackageContext(sourceId, folder);
    if (context.projectType !== "workflow") throw createCliError("dependencyMustBeWorkflow", names);
    if (!isBound(context) || context.workflowId !== projectId) {
      throw createCliError("dependencyPackageIdMismatch", names);
    }
    const earlier = dependencies.get(projectId);
    if (earlier && earlier.workflowDir !== context.workflowDir) {
      throw createCliError("dependencyProjectPathConflict", names);
    }
    dependencies.set(projectId, context);
  }
  return [...dependencies.values()];
}
