import { isWorkflowMissingResponse } from "../../model/projects/index.ts";
import {
  apiClient,
  getVersionEntries,
  isApiSuccess,
  type ApiResponse,
  type WorkflowVersionSummary,
} from "../../server/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { NO_PROJECT } from "../record/projects.ts";
import { noteDataOwner, useDesktopStore } from "../record/index.ts";
import { restorePreparation } from "./restore-preparation.ts";

/**
 * Reads which versions of the open project are published, and whether the server is preparing another one. A
 * server that doesn't know the project has none.
 */
export async function loadVersions(projectId: string): Promise<void> {
  const isProjectOpen = noteOpenProject(projectId);
  const isSameOwner = noteDataOwner();
  const isOpen = () => isProjectOpen() && isSameOwner();
  const latestPreparation = apiClient.getLatestPreparation(projectId);
  const answer = await readVersions(projectId);
  if (!isOpen()) return;
  const { data } = answer;
  if (!isApiSuccess(answer) || !data) {
    useDesktopStore.setState({ versions: [] });
    return;
  }
  const { data: job } = await latestPreparation;
  if (job && isOpen()) restorePreparation(job, data.name);
}

/** The same without the preparation. Where they can't be read, those stay that were known before. */
export async function readVersions(
  projectId: string,
): Promise<ApiResponse<WorkflowVersionSummary>> {
  const isOpen = noteOpenProject(projectId);
  const answer = await apiClient.listVersions(projectId);
  if (!isOpen()) return answer;
  const { data } = answer;
  if (isApiSuccess(answer) && data) {
    const { selectedProjectSource } = useDesktopStore.getState();
    useDesktopStore.setState({
      versions: getVersionEntries(data),
      latestVersion: data.latest,
      nextVersion: data.nextVersion,
      ...(selectedProjectSource === "server" && { selectedWorkflowName: data.name }),
    });
  } else if (isWorkflowMissingResponse(answer, projectId)) {
    const { versions, latestVersion, nextVersion } = NO_PROJECT;
    useDesktopStore.setState({ versions, latestVersion, nextVersion });
  }
  return answer;
}
