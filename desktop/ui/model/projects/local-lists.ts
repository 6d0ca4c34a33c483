/** Reads what the user has opened on this machine. A failure comes with an empty list, to be shown. */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import type { DesktopBridge } from "../../../host/bridge/index.ts";
import type {
  LocalProjectSummary,
  LocalWorkspaceFolderSummary,
} from "../../../host/local-projects/types.ts";

/** `hydrated` is false when the projects are still unknown. */
export async function listLocalProjectsForStore(
  bridge: Pick<DesktopBridge, "listLocalProjects"> | undefined,
): Promise<{ localProjects: LocalProjectSummary[]; hydrated: boolean; error?: string }> {
  if (!bridge) return { localProjects: [], hydrated: true };
  try {
    return { localProjects: await bridge.listLocalProjects(), hydrated: true };
  } catch (error) {
    return { localProjects: [], hydrated: false, error: translateOrvantaError(error) };
  }
}

export async function listLocalWorkspaceFoldersForStore(
  bridge: { listLocalWorkspaceFolders(): Promise<LocalWorkspaceFolderSummary[]> } | undefined,
): Promise<{ folders: LocalWorkspaceFolderSummary[]; error?: string }> {
  if (!bridge) return { folders: [] };
  try {
    return { folders: await bridge.listLocalWorkspaceFolders() };
  } catch (error) {
    return { folders: [], error: translateOrvantaError(error) };
  }
}
