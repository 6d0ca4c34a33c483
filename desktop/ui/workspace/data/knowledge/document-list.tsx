/*
 * Lists the documents loaded so far and fetches further pages as the user nears the end. All data
 * comes from the base's store; a click only passes the id to onOpen, and the highlight follows
 * when the store's selectedId changes. Scrolling, a change of size and newly loaded documents all
 * lead to the same check, loadMoreNearEnd, which asks the base for more.
 */
import { FileText, RotateCw } from "lucide-react";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Button } from "../../../kit/controls/index.ts";
import { walkWithinEnds } from "../../../kit/focus/index.ts";
import { List, ListEntry } from "../../../kit/lists/index.ts";
import { EmptyState, FailedState, Skeleton } from "../../../kit/states/index.ts";
import type { KnowledgeBase } from "./base/index.ts";
import { formatKnowledgeDate } from "./dates.ts";
import styles from "./knowledge.module.css";

interface DocumentListProps {
  base: KnowledgeBase;
  onOpen(documentId: string): void;
}

/** So near to its end, the list goes on. */
const END_PX = 80;

export function DocumentList({ base, onOpen }: DocumentListProps) {
  const { t } = useTranslation("common");
  // Each value is selected by itself, so typing in a draft, which changes the same store, doesn't
  // render the whole list again.
  const documents = useStore(base.store, (state) => state.documents);
  const page = useStore(base.store, (state) => state.page);
  const selectedId = useStore(base.store, (state) => state.selectedId);
  const listError = useStore(base.store, (state) => state.listError);
  const isLoadingMore = useStore(base.store, ({ loading }) => loading.more);
  const hasPageFailed = useStore(base.store, (state) => state.hasPageFailed);
  // Entries are disabled during a create, save or delete, so no other document can be opened from
  // here in the middle of it.
  const isChanging = useStore(base.store, ({ mutation }) => mutation !== undefined);
  const list = useRef<HTMLDivElement>(null);

  // Pages that don't fill the list would never be scrolled. One that has failed waits for the user.
  useEffect(() => {
    // An observer reports once as soon as it starts to observe, and that first report does the
    // check. The effect must run again for each new documents array: a further page makes the
    // content longer but not the box, so an observer that was kept would stay silent.
    const room = new ResizeObserver(() => loadMoreNearEnd(base, list.current!));
    room.observe(list.current!);
    return () => room.disconnect();
  }, [base, documents]);

  /** One stop of the Tab key, however many there are. */
  const tabStopId = (documents?.find(({ id }) => id === selectedId) ?? documents?.[0])?.id;
  // The skeleton, the failure and the empty note exclude each other. A failure is shown only while
  // there are no documents at all, so a list that has been loaded stays in view even if listError
  // is set later.
  return (
    <div
      ref={list}
      role="region"
      tabIndex={0}
      aria-label={t("knowledgeDocumentList")}
      className={styles.list}
      onScroll={({ currentTarget }) => loadMoreNearEnd(base, currentTarget)}
    >
      {!documents && !listError && (
        <div role="progressbar" aria-label={t("loadingKnowledgeBase")}>
          <Skeleton rows={5} />
        </div>
      )}
      {!documents && listError && (
        <FailedState
          isNote
          title={t("knowledgeLoadFailed")}
          description={listError}
          onRetry={() => void base.reload()}
        />
      )}
      {documents?.length === 0 && (
        <EmptyState
          isNote
          icon={<FileText />}
          title={t("noDocuments")}
          description={t("noDocumentsDescription")}
        />
      )}
      {documents && documents.length > 0 && (
        <>
          <List
            onKeyDown={(event) =>
              walkWithinEnds(event, [...event.currentTarget.querySelectorAll("button")])
            }
          >
            {documents.map(({ id, title, updatedAt }) => (
              <ListEntry
                key={id}
                title={title}
                aria-label={title}
                facts={[formatKnowledgeDate(updatedAt)]}
                isCurrent={id === selectedId}
                tabIndex={id === tabStopId ? 0 : -1}
                disabled={isChanging}
                onClick={() => onOpen(id)}
              />
            ))}
          </List>
          <p role="status" className={styles.note}>
            {page?.hasMore
              ? `${t(isLoadingMore ? "loadingMoreDocuments" : "scrollForMoreDocuments")} · ${t("loadedCount", { count: documents.length, total: page.total })}`
              : t("allDocumentsLoaded", { count: documents.length })}
          </p>
          {hasPageFailed && (
            <Button size="sm" variant="ghost" onClick={() => void base.loadMore()}>
              <RotateCw />
              {t("retry")}
            </Button>
          )}
        </>
      )}
    </div>
  );
}

/**
 * Does nothing to hold back repeated calls: every scroll event near the end comes through here, so
 * pages that are on their way or used up are the business of base.loadMore.
 */
function loadMoreNearEnd(base: KnowledgeBase, list: Element): void {
  const { clientHeight, scrollHeight, scrollTop } = list;
  // With 1000 px of content in a box of 400, scrolling to 520 leaves 80 and loads; at 519 it
  // leaves 81 and doesn't. A list shorter than its box leaves 0 and loads at once. A hidden box
  // has no height and would also leave 0, so it is ruled out first, or it would fetch page after
  // page unseen.
  if (clientHeight > 0 && scrollHeight - scrollTop - clientHeight <= END_PX) void base.loadMore();
}
