/*
 * Renders the outcome of a search in the knowledge base: a skeleton while it runs, nothing before
 * there is a result, a note when nothing matched, and otherwise the matches with the lines around
 * them. A click on a match hands its document id to the caller, which decides whether to open it.
 * More matches are asked for from the base, and the list grows with the result in the store.
 */
import type { KnowledgeDocumentLine } from "orvanta";
import { Search } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Button } from "../../../kit/controls/index.ts";
import { Badge, EmptyState, Skeleton } from "../../../kit/states/index.ts";
import type { KnowledgeBase } from "./base/index.ts";
import styles from "./knowledge.module.css";

interface SearchResultsProps {
  base: KnowledgeBase;
  onOpen(documentId: string): void;
}

export function SearchResults({ base, onOpen }: SearchResultsProps) {
  const { t } = useTranslation("common");
  const result = useStore(base.store, (state) => state.searchResult);
  const isSearching = useStore(base.store, ({ loading }) => loading.search);
  const isLoadingMore = useStore(base.store, ({ loading }) => loading.moreMatches);
  // While a document is being changed, the matches and the button for more are disabled.
  const isChanging = useStore(base.store, ({ mutation }) => mutation !== undefined);
  // This comes before the look at the result, so matches of an earlier search are not shown while
  // a new one runs.
  if (isSearching) {
    return (
      <section
        role="progressbar"
        aria-label={t("searchingKnowledgeBase")}
        className={styles.results}
      >
        <header>
          <h3>{t("searchResults")}</h3>
        </header>
        <Skeleton rows={2} />
      </section>
    );
  }
  // No result means that there is nothing to report, which is different from a result without
  // matches.
  if (!result) return undefined;
  const { matches, totalMatches, hasMore, pageSize, maxMatches, documentsSearched } = result;
  if (matches.length === 0) {
    return (
      <EmptyState
        isNote
        icon={<Search />}
        title={t("noSearchMatches")}
        description={t("searchedDocumentsCount", { count: documentsSearched })}
      />
    );
  }
  return (
    <section aria-label={t("knowledgeSearchResults")} className={styles.results}>
      <header>
        <h3>{t("searchResults")}</h3>
        <Badge>{t("searchMatchCount", { count: matches.length, total: totalMatches })}</Badge>
      </header>
      {hasMore && (
        <p className={styles.note}>{t("searchPaginationHint", { size: pageSize || maxMatches })}</p>
      )}
      {matches.map(({ documentId, title, lineNumber, line, before, after }) => (
        <button
          key={`${documentId}:${lineNumber}`}
          type="button"
          className={styles.match}
          disabled={isChanging}
          onClick={() => onOpen(documentId)}
        >
          <strong>
            {title} <Badge>L{lineNumber}</Badge>
          </strong>
          {before.map(renderLine)}
          <mark>
            <i>{lineNumber}</i>
            {line}
          </mark>
          {after.map(renderLine)}
        </button>
      ))}
      {hasMore && (
        <Button
          disabled={isChanging}
          isBusy={isLoadingMore}
          onClick={() => void base.loadMoreMatches()}
        >
          {t("loadMoreResults")}
        </Button>
      )}
    </section>
  );
}

/**
 * Draws one line of context with its number. The number serves as the key, which has to be unique
 * only within the lines before or the lines after a match.
 */
function renderLine({ lineNumber, content }: KnowledgeDocumentLine) {
  return (
    <span key={lineNumber}>
      <i>{lineNumber}</i>
      {content}
    </span>
  );
}
