import { useEffect, useState } from "react";
import { useStore } from "zustand";
import type { ServerWorkflowSummary } from "../../../model/projects/index.ts";
import { useDesktopStore, useServerReturn } from "../../../store/index.ts";
import { BoardView } from "../board-view.tsx";
import { ServerBoard } from "./server-board.ts";

interface ServerBoardProps {
  project: ServerWorkflowSummary;
}

/** A run takes what was published; a board is first of all for those who work on it. */
const readTarget = ({ hasDraft, latest }: ServerWorkflowSummary) =>
  hasDraft ? "draft" : latest || "latest";

/** The board of a server project. It begins anew on another server, and in another version. */
export function ServerKanbanProjectWorkspace({ project }: ServerBoardProps) {
  const serverUrl = useDesktopStore((state) => state.connection.serverUrl);
  const identity = [serverUrl, project.id, readTarget(project)].join(" ");
  return <ServerBoardView key={identity} project={project} />;
}

function ServerBoardView({ project }: ServerBoardProps) {
  const [board] = useState(() => new ServerBoard(project.id, readTarget(project)));
  const state = useStore(board.store);
  useEffect(() => board.open(), [board, project.updatedAt]);
  useEffect(() => () => board.close(), [board]);
  useServerReturn(state.error !== undefined, board.retry);
  return <BoardView projectName={project.name} onRetry={board.retry} {...state} />;
}
