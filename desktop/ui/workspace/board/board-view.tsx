/*
 * Shows one of three things: that the board is loading, the opened board, or why it failed. The
 * drafts of its settings are held above that choice, so they survive while `OpenBoardView` comes
 * and goes. Two effects report them as unsaved work, one to save them on leaving and one to ask
 * the user once saving has failed.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Sheet } from "../../kit/sheets/index.ts";
import { FailedState, LoadingState } from "../../kit/states/index.ts";
import { registerUnsavedWork } from "../../kit/unsaved-work/index.ts";
import { ConfigurationDrafts } from "./configurations/index.ts";
import { OpenBoardView, type OpenBoard } from "./open-board-view.tsx";

interface BoardViewProps {
  projectName: string;
  /** Absent until it has been opened. */
  board?: OpenBoard;
  isLoading: boolean;
  /** Why it could not be opened, or may not go on for long. */
  error?: string;
  onRetry(): void;
}

/** A board, or why there is none yet. What the user types beside it outlives every new start of the board. */
export function BoardView({ projectName, board, isLoading, error, onRetry }: BoardViewProps) {
  const { t } = useTranslation("common");
  const [drafts] = useState(() => new ConfigurationDrafts());
  useEffect(() => {
    const leave = registerUnsavedWork({ save: drafts.flush, kind: ConfigurationDrafts });
    return () => void leave();
  }, [drafts]);
  // The selector yields a boolean, so typing renders this anew only when it flips.
  const hasFailed = useStore(drafts.store, ({ status }) => status === "failed");
  // Registered only as long as the last saving counts as failed; when the status changes, the
  // cleanup takes the question back.
  useEffect(() => {
    if (!hasFailed) return undefined;
    const leave = registerUnsavedWork({
      draft: {
        lostWith: "view",
        title: translateDesktop("discardBoardSettingsTitle"),
        describe: (action) => translateDesktop("discardBoardSettingsDescription", { action }),
      },
    });
    return () => void leave();
  }, [hasFailed]);

  // Comes before the check for a board, so loading hides even one that is already there.
  if (isLoading) {
    return (
      <Sheet>
        <LoadingState title={t("loadingKanban")} description={t("loadingKanbanDetail")} />
      </Sheet>
    );
  }
  if (board) {
    const { params, configurations } = board.configurations;
    // With one parameter and no configuration yet, there is nothing to fill the fields from, so it
    // waits. With no parameters, an empty list is fine and the board opens.
    return params.length > 0 && configurations.length === 0 ? (
      <Sheet>
        <LoadingState
          title={t("creatingDefaultConfiguration")}
          description={t("creatingDefaultConfigurationDetail")}
        />
      </Sheet>
    ) : (
      <OpenBoardView
        projectName={projectName}
        board={board}
        error={error}
        drafts={drafts}
        onRetry={onRetry}
      />
    );
  }
  // Reached without a board and without loading, even when no `error` was given.
  return (
    <Sheet>
      <FailedState title={t("kanbanLoadFailed")} description={error} onRetry={onRetry} />
    </Sheet>
  );
}
