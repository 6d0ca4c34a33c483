import { useEffect, useReducer, useState } from "react";
import type { OpenBoard } from "./open-board-view.tsx";
import { openLocalBoard, type LocalBoardAnswer } from "./open-local-board.ts";

interface LocalBoard {
  board?: OpenBoard;
  /** Why it could not be opened. */
  error?: string;
  isLoading: boolean;
  reload(): void;
}

/** The board of a local project. It is opened anew whenever one of its files has changed. */
export function useLocalBoard(projectId: string, previewRevision = 0): LocalBoard {
  const [attempt, reload] = useReducer((count: number) => count + 1, 0);
  const opening = `${projectId} ${previewRevision} ${attempt}`;
  const [last, setLast] = useState<{ opening: string; answer: LocalBoardAnswer }>();
  useEffect(
    () => openLocalBoard(projectId, (answer) => setLast({ opening, answer })),
    [projectId, opening],
  );
  const answer = last?.opening === opening ? last.answer : undefined;
  return { ...answer, isLoading: !answer, reload };
}
