import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import type { WorkspaceRoomProps } from "../views/index.ts";
import { BoardView } from "./board-view.tsx";
import { useLocalBoard } from "./use-local-board.ts";

/** Where the board of a project is shown. */
export function BoardWorkspace({ project, source }: WorkspaceRoomProps) {
  if (!project?.local || source !== "local") return undefined;
  return <KanbanProjectWorkspace key={project.id} project={project.local} />;
}

function KanbanProjectWorkspace({ project }: { project: LocalProjectSummary }) {
  const { reload, ...view } = useLocalBoard(project.id, project.kanbanPreviewRevision);
  return <BoardView projectName={project.name} onRetry={reload} {...view} />;
}
