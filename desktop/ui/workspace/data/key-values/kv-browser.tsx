/*
 * Shows the stored entries of a project page by page, with a search and two filters. The data
 * source gives a repository, and useKVPages asks it with the filters as they stand. The list and
 * the page buttons share the result: the page, its loading state, an error, and the ways to
 * refresh and turn. A chosen entry is kept together with its repository and opens the detail
 * dialog.
 */
import { formatNumber } from "@orvanta/shared/i18n/page";
import type { LocalWorkflowKVEntrySummary } from "orvanta";
import { ChevronLeft, ChevronRight, Database, RefreshCw } from "lucide-react";
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton, SearchField, Select } from "../../../kit/controls/index.ts";
import { PanelHeader, Sheet } from "../../../kit/sheets/index.ts";
import { Badge, EmptyState, FailedState, Skeleton } from "../../../kit/states/index.ts";
import type { ProjectDataSource } from "../sources/index.ts";
import styles from "./key-values.module.css";
import { KVDetailDialog } from "./kv-detail-dialog.tsx";
import { createProjectKVRepository, type KVBrowserFilters } from "./kv-repository.ts";
import { KVTable } from "./kv-table.tsx";
import { useKVPages, type KVPages } from "./use-kv-pages.ts";

/**
 * Each name is both the text of an option and the value it gives, since an option without a value
 * attribute gives its text.
 */
const VALUE_TYPES = ["object", "array", "string", "number", "boolean", "null"] as const;

export function KVBrowser({ data }: { data: ProjectDataSource }) {
  const { t } = useTranslation("desktop");
  // Decides the wording, and also whether the global scope can be chosen: it is offered for local
  // data only.
  const isLocal = data.source === "local";
  // The same object has to last as long as the data does, because the opened entry is tied to it
  // by identity. A new one at each drawing would close the dialog at once.
  const repository = useMemo(() => createProjectKVRepository(data), [data]);
  const [filters, setFilters] = useState<KVBrowserFilters>({
    query: "",
    scope: "all",
    valueType: "all",
  });
  const pages = useKVPages(repository, filters);
  // The repository is kept beside the entry. When the data changes, the comparison below fails and
  // the dialog goes, so an entry of one project is never looked up in another, and no effect has
  // to clear this state.
  const [opened, setOpened] = useState<{
    entry: LocalWorkflowKVEntrySummary;
    repository: typeof repository;
  }>();
  // Lays the change over the filters of this drawing: { query: "a" } leaves scope and type as they
  // were.
  const change = (changed: Partial<KVBrowserFilters>) => setFilters({ ...filters, ...changed });

  return (
    <Sheet aria-label={isLocal ? t("localKVData") : t("cloudKVData")} className={styles.browser}>
      <PanelHeader
        icon={<Database />}
        title={t("kvData")}
        description={t("kvWorkspaceDescription")}
        detail={<Badge>{isLocal ? t("localData") : t("cloudData")}</Badge>}
        actions={
          <Button
            variant="ghost"
            title={t("refreshKVData")}
            isBusy={pages.isLoading}
            onClick={pages.refresh}
          >
            {!pages.isLoading && <RefreshCw />}
            {t("refresh")}
          </Button>
        }
      />
      <div className={styles.filters}>
        <SearchField
          value={filters.query}
          placeholder={t("kvSearchPlaceholder")}
          aria-label={t("kvSearchAriaLabel")}
          onChange={(event) => change({ query: event.target.value })}
          onClear={() => change({ query: "" })}
        />
        <Select
          aria-label={t("kvScopeFilterAriaLabel")}
          value={filters.scope}
          onChange={(event) => change({ scope: event.target.value as KVBrowserFilters["scope"] })}
        >
          <option value="all">{t("allScopes")}</option>
          {isLocal && <option value="global">{t("globalScope")}</option>}
          <option value="workflow">{t("workflowScope")}</option>
          <option value="conversation">{t("conversationScope")}</option>
        </Select>
        <Select
          aria-label={t("kvValueTypeFilterAriaLabel")}
          value={filters.valueType}
          onChange={(event) =>
            change({ valueType: event.target.value as KVBrowserFilters["valueType"] })
          }
        >
          <option value="all">{t("allTypes")}</option>
          {VALUE_TYPES.map((type) => (
            <option key={type}>{type}</option>
          ))}
        </Select>
      </div>
      <Entries
        pages={pages}
        filters={filters}
        onOpen={(entry) => setOpened({ entry, repository })}
      />
      <Pagination {...pages} />
      {opened?.repository === repository && (
        <KVDetailDialog {...opened} onClose={() => setOpened(undefined)} />
      )}
    </Sheet>
  );
}

interface EntriesProps {
  pages: KVPages;
  filters: KVBrowserFilters;
  onOpen(entry: LocalWorkflowKVEntrySummary): void;
}

/**
 * The order of the checks matters. An error comes before a page that may still be held, and a
 * missing page means that the first answer is awaited. A page at hand during a load stays in the
 * table, disabled, instead of giving way to the skeleton.
 */
function Entries({ pages, filters, onOpen }: EntriesProps) {
  const { t } = useTranslation("desktop");
  const { page, isLoading, error, refresh } = pages;
  if (error) {
    return <FailedState title={t("kvLoadDataFailedTitle")} description={error} onRetry={refresh} />;
  }
  if (!page) {
    return (
      <div role="progressbar" aria-label={t("kvLoadingAriaLabel")} className={styles.loading}>
        <Skeleton rows={5} />
      </div>
    );
  }
  if (page.items.length === 0) {
    // The title is the same for both kinds of emptiness. Only the description tells a search
    // without matches from a project that has stored nothing.
    const isFiltered = filters.query || filters.scope !== "all" || filters.valueType !== "all";
    return (
      <EmptyState
        icon={<Database />}
        title={t("kvNoMatchTitle")}
        description={isFiltered ? t("adjustFiltersRetry") : t("kvEmptyDescription")}
      />
    );
  }
  return <KVTable entries={page.items} isDisabled={isLoading} onOpen={onOpen} />;
}

/**
 * The index counts from 0 and is shown one higher, so index 0 reads as page 1. Both buttons are
 * off during a load, so that no second turn starts before the first is answered. Without a page
 * there is no count, and no way forward.
 */
function Pagination({ page, pageIndex, isLoading, turn }: KVPages) {
  const { t } = useTranslation("desktop");
  return (
    <footer className={styles.pages}>
      <span>{page && t("kvMatchCount", { value: formatNumber(page.total) })}</span>
      <DesktopIconButton
        title={t("previousPage")}
        disabled={isLoading || pageIndex === 0}
        onClick={() => turn(-1)}
      >
        <ChevronLeft />
      </DesktopIconButton>
      <span>{t("pageNumber", { page: formatNumber(pageIndex + 1) })}</span>
      <DesktopIconButton
        title={t("nextPage")}
        disabled={isLoading || !page?.hasMore}
        onClick={() => turn(1)}
      >
        <ChevronRight />
      </DesktopIconButton>
    </footer>
  );
}
