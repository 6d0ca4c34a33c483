import type { WorkspaceTarget } from "../../../host/local-projects/types.ts";
import { findOpenFolder, findOpenProject } from "../../model/projects/index.ts";
import type { DesktopState } from "../../store/index.ts";

/** Where a shell runs: in a folder of this machine, or beside a project on the server. */
export type TerminalPlace =
  { target: WorkspaceTarget; folderPath: string } | { serverProjectId: string };

/**
 * The terminal is of what is open; its id may have changed since the terminal was opened. The server's shell
 * is for what is only there.
 */
export function findTerminalPlace(state: DesktopState): TerminalPlace | undefined {
  const project = findOpenProject(state);
  const folder = findOpenFolder(state);
  const target =
    state.terminalTarget ??
    (project?.local && { kind: "project", projectId: project.id }) ??
    (folder && { kind: "folder", folderId: folder.id });
  const folderPath = target?.kind === "folder" ? folder?.folderPath : project?.local?.folderPath;
  if (target && folderPath) return { target, folderPath };
  return project?.server && { serverProjectId: project.id };
}

export function readTerminalOwnerName(state: DesktopState): string | undefined {
  return findOpenProject(state)?.name ?? findOpenFolder(state)?.name;
}
