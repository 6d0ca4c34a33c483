/*
 * Shows a board's frame in its place on the screen, with a loading or failed state beside it. The
 * frame is only borrowed: it is moved in when the view appears and back out of sight when the view
 * goes, so its page runs on.
 */
import type {
  DataSourceRevision,
  KanbanInjectedConfiguration,
} from "@orvanta/shared/kanban-project";
import { useEffect, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { FailedState, LoadingState } from "../../../kit/states/index.ts";
import type { BoardFrame } from "./board-frame.ts";
import styles from "./board-page-view.module.css";

interface BoardPageViewProps {
  frame: BoardFrame;
  title: string;
  /** Absent where the board has no parameters. */
  configuration?: KanbanInjectedConfiguration;
  revisions: readonly DataSourceRevision[];
  onRetry(): void;
}

export function BoardPageView(props: BoardPageViewProps) {
  const { frame, title, configuration, revisions, onRetry } = props;
  const { t } = useTranslation("common");
  const place = useRef<HTMLDivElement>(null);
  // A frame that stops removes its element before it sets "failed", so isStopped is already right
  // when this renders again.
  const state = useStore(frame.store);

  // A layout effect ends before the view is taken out of the document, which the frame must not be.
  useLayoutEffect(() => {
    frame.show(place.current!);
    return () => frame.hide();
  }, [frame]);
  useEffect(() => frame.setTitle(title), [frame, title]);
  useEffect(() => frame.configure(configuration), [frame, configuration]);
  // Compares by identity: revisions changed within the same array would not be told.
  useEffect(() => frame.tellRevisions(revisions), [frame, revisions]);

  return (
    <div className={styles.view} data-state={state}>
      <div ref={place} className={styles.place} />
      {state === "loading" && <LoadingState title={t("loadingHtml")} />}
      {state === "failed" && (
        <FailedState
          title={t(frame.isStopped ? "htmlPreviewLoadFailed" : "kanbanPreviewInitFailed")}
          onRetry={onRetry}
        />
      )}
    </div>
  );
}
