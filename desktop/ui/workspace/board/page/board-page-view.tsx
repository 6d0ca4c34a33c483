import type { KanbanInjectedConfiguration } from "@orvanta/shared/kanban-project";
import { RotateCw, TriangleAlert } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { EmptyState, LoadingState } from "../../../kit/states/index.ts";
import {
  BoardFrame,
  type BoardFrameState,
  type BoardPage,
  type DataSourceRevision,
} from "./board-frame.ts";
import styles from "./board-page-view.module.css";

interface BoardPageViewProps {
  page: BoardPage;
  title: string;
  /** Absent where the board has no parameters. */
  configuration?: KanbanInjectedConfiguration;
  revisions: readonly DataSourceRevision[];
  onRetry(): void;
}

export function BoardPageView(props: BoardPageViewProps) {
  const { page, title, configuration, revisions, onRetry } = props;
  const { t } = useTranslation("common");
  const place = useRef<HTMLDivElement>(null);
  const [frame, setFrame] = useState<BoardFrame>();
  const [state, setState] = useState<BoardFrameState>("loading");

  // Before the view is taken out of the document, which the page must outlive for a moment.
  useLayoutEffect(() => {
    const shown = new BoardFrame(page, setState);
    place.current!.append(shown.element);
    setFrame(shown);
    setState("loading");
    return () => void shown.leave();
  }, [page]);
  useEffect(() => {
    if (frame) frame.element.title = title;
  }, [frame, title]);
  useEffect(() => frame?.configure(configuration), [frame, configuration]);
  useEffect(() => frame?.tellRevisions(revisions), [frame, revisions]);

  return (
    <div className={styles.view} data-state={state}>
      <div ref={place} className={styles.place} />
      {state === "loading" && <LoadingState title={t("loadingHtml")} />}
      {state === "failed" && (
        <EmptyState
          role="alert"
          icon={<TriangleAlert />}
          title={t("kanbanPreviewInitFailed")}
          actions={
            <Button onClick={onRetry}>
              <RotateCw />
              {t("retry")}
            </Button>
          }
        />
      )}
    </div>
  );
}
