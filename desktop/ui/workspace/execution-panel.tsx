import { useDesktopStore } from "../store/index.ts";
import { ConversationView } from "./conversation/index.ts";
import { RunView } from "./run/index.ts";
import type { WorkspaceRoomProps } from "./views/index.ts";

/** Where the open project is run, in the way in which its kind is run. On a server, nothing is started. */
export function ExecutionPanel({ project, source }: WorkspaceRoomProps) {
  const structure = useDesktopStore((state) => state.structure?.structure);
  if (!project) return undefined;
  const View = project.projectType === "conversation" ? ConversationView : RunView;
  return <View workflowId={project.id} structure={source === "local" ? structure : undefined} />;
}
