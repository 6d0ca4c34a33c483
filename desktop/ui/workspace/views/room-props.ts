import type { Ref } from "react";
import type { ProjectSource, ProjectSummary } from "../../model/projects/index.ts";
import type { EditorHandle } from "../files/index.ts";

/** What the frame hands to every room; each takes what it needs. */
export interface WorkspaceRoomProps {
  /** The open side of the project; absent in a folder. */
  project?: ProjectSummary;
  source: ProjectSource;
  isDark: boolean;
  editorRef: Ref<EditorHandle>;
  /** For a room that holds text which the store doesn't know: the user is asked before it is lost. */
  onDirtyChange: (isDirty: boolean) => void;
}
