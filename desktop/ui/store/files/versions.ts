import { apiClient, getVersionEntries, isApiSuccess } from "../../server/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";

/** Reads which versions of the open project are published. A server that doesn't know it has none. */
export async function loadVersions(projectId: string): Promise<void> {
  const isOpen = noteOpenProject(projectId);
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
}
