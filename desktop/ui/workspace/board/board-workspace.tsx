/*
 * Picks the board's view by where the project comes from. Nothing is rendered while the project,
 * or its side for that source, is absent.
 */
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import type { WorkspaceRoomProps } from "../views/index.ts";
import { BoardView } from "./board-view.tsx";
import { ServerKanbanProjectWorkspace } from "./server/index.ts";
import { useLocalBoard } from "./use-local-board.ts";

/** Where the board of a project is shown. */
export function BoardWorkspace({ project, source }: WorkspaceRoomProps) {
  const { local, server } = project ?? {};
  if (source === "server") return server && <ServerKanbanProjectWorkspace project={server} />;
  // The key makes another project start afresh, so drafts typed for one board do not end up in the
  // next.
  return local && <KanbanProjectWorkspace key={local.id} project={local} />;
}

function KanbanProjectWorkspace({ project }: { project: LocalProjectSummary }) {
  const { reload, ...view } = useLocalBoard(project.id, project.kanbanPreviewRevision);
  return <BoardView projectName={project.name} onRetry={reload} {...view} />;
}
