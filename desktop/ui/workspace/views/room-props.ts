import type { ProjectSource, ProjectSummary } from "../../model/projects/index.ts";

/** What the frame hands to every room; each takes what it needs. */
export interface WorkspaceRoomProps {
  /** The open side of the project; absent in a folder. */
  project?: ProjectSummary;
  source: ProjectSource;
  isDark: boolean;
}
