import { apiClient, getVersionEntries, isApiSuccess } from "../../server/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";
import { restorePreparation } from "./restore-preparation.ts";

/**
 * Reads which versions of the open project are published, and whether the server is preparing another one. A
 * server that doesn't know the project has none.
 */
export async function loadVersions(projectId: string): Promise<void> {
  const isOpen = noteOpenProject(projectId);
  const latestPreparation = apiClient.getLatestPreparation(projectId);
  const answer = await apiClient.listVersions(projectId);
  if (!isOpen()) return;
  const { selectedProjectSource } = useDesktopStore.getState();
  const { data } = answer;
  if (!isApiSuccess(answer) || !data) {
    useDesktopStore.setState({ versions: [] });
    return;
  }
  useDesktopStore.setState({
    versions: getVersionEntries(data),
    latestVersion: data.latest,
    nextVersion: data.nextVersion,
    ...(selectedProjectSource === "server" && { selectedWorkflowName: data.name }),
  });
  const { data: job } = await latestPreparation;
  if (job && isOpen()) restorePreparation(job, data.name);
}
