import type { ApiResponse, WorkflowVersionSummary } from "../../server/index.ts";
import { readVersions } from "../versions/index.ts";
import { refreshServerProjects } from "./project-lists.ts";

/**
 * Reads once more what the server has of the open project, for whoever is about to publish or to fetch it: others
 * publish it, too, and so does the command-line tool. What they have under way there stays out of sight.
 */
export async function readServerSide(
  projectId: string,
): Promise<ApiResponse<WorkflowVersionSummary>> {
  const [versions] = await Promise.all([
    readVersions(projectId),
    refreshServerProjects({ keepsKnown: true }),
  ]);
  return versions;
}
