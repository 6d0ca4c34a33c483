/*
 * Joins the declared data sources of a board with what the project lists and the server's statuses
 * tell of them. Each source gives one entry, in the same order, even if nothing is known of its
 * project.
 */
import type { KanbanDataSource } from "@orvanta/shared/kanban-project";
import type { ProjectSummary } from "../../model/projects/index.ts";
import type { ProjectDependencyStatus } from "../../server/index.ts";
import { isLocalVersion } from "../../store/index.ts";
import type { PublishDependency } from "./release-plan.ts";

/** What is known of the projects whose data a board reads: by the server, else by the lists. */
export function listPublishDependencies(
  dataSources: readonly KanbanDataSource[],
  workflows: readonly ProjectSummary[],
  statuses: readonly ProjectDependencyStatus[] = [],
): PublishDependency[] {
  return dataSources.map(({ id: sourceId, projectId, keyPrefixes }) => {
    // A local project can be meant by its package id or by its own id; the server's entry is found
    // by the id in the list.
    const local = workflows.find(
      ({ local: project }) => project?.packageId === projectId || project?.id === projectId,
    )?.local;
    const server = workflows.find(({ id }) => id === projectId)?.server;
    const latestVersion = server?.latest ?? undefined;
    // Matched by source, not by project, so two sources that read the same project keep their own
    // status.
    const status = statuses.find(({ dependency }) => dependency.sourceId === sourceId);
    // Without a status the permissions count as not given. Only `dataGrantManageAllowed` stays
    // undefined, which keeps "not known" apart from "no".
    return {
      sourceId,
      projectId,
      keyPrefixes,
      projectName: status?.projectName ?? local?.name ?? server?.name,
      localPath: local?.folderPath,
      latestVersion,
      isLatestHere: latestVersion !== undefined && isLocalVersion(projectId, latestVersion),
      serverAvailable: status?.projectAvailable ?? server !== undefined,
      sourceDownloadAllowed: status?.sourceDownloadAllowed ?? false,
      dataGrantManageAllowed: status?.dataGrantManageAllowed,
      dataAuthorized: status?.dataAuthorized ?? false,
      dataInitialized: status?.dataInitialized ?? false,
    };
  });
}
