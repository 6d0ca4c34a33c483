import type { LocalWorkflowKVEntrySummary } from "orvanta";
import {
  ChevronLeft,
  ChevronRight,
  Database,
  RefreshCw,
  RotateCw,
  TriangleAlert,
} from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { formatNumber } from "@orvanta/shared/i18n/page";
import { Button, DesktopIconButton, SearchField, Select } from "../../../kit/controls/index.ts";
import { PanelHeader, Sheet } from "../../../kit/sheets/index.ts";
import { Badge, EmptyState, Skeleton } from "../../../kit/states/index.ts";
import styles from "./key-values.module.css";
import { KVDetailDialog } from "./kv-detail-dialog.tsx";
import type { KVBrowserFilters, ProjectKVRepository } from "./kv-repository.ts";
import { KVTable } from "./kv-table.tsx";
import { useKVPages, type KVPages } from "./use-kv-pages.ts";

interface KVBrowserProps {
  repository: ProjectKVRepository;
  isLocal: boolean;
}

const VALUE_TYPES = ["object", "array", "string", "number", "boolean", "null"] as const;

export function KVBrowser({ repository, isLocal }: KVBrowserProps) {
  const { t } = useTranslation("desktop");
  const [filters, setFilters] = useState<KVBrowserFilters>({
    query: "",
    scope: "all",
    valueType: "all",
  });
  const pages = useKVPages(repository, filters);
  const [opened, setOpened] = useState<LocalWorkflowKVEntrySummary>();
  const change = (changed: Partial<KVBrowserFilters>) => setFilters({ ...filters, ...changed });

  return (
    <Sheet aria-label={isLocal ? t("localKVData") : t("cloudKVData")} className={styles.browser}>
      <PanelHeader
        icon={<Database />}
        title={t("kvData")}
        description={t("kvWorkspaceDescription")}
        actions={
          <>
            <Badge>{isLocal ? t("localData") : t("cloudData")}</Badge>
            <Button
              variant="ghost"
              title={t("refreshKVData")}
              disabled={pages.isLoading}
              onClick={pages.refresh}
            >
              <RefreshCw />
              {t("refresh")}
            </Button>
          </>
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
      <Entries pages={pages} filters={filters} onOpen={setOpened} />
      <Pagination {...pages} />
      {opened && (
        <KVDetailDialog
          repository={repository}
          entry={opened}
          onClose={() => setOpened(undefined)}
        />
      )}
    </Sheet>
  );
}

interface EntriesProps {
  pages: KVPages;
  filters: KVBrowserFilters;
  onOpen(entry: LocalWorkflowKVEntrySummary): void;
}

function Entries({ pages, filters, onOpen }: EntriesProps) {
  const { t } = useTranslation("desktop");
  const { page, isLoading, error, refresh } = pages;
  if (error) {
    return (
      <EmptyState
        role="alert"
        icon={<TriangleAlert />}
        title={t("kvLoadDataFailedTitle")}
        description={error}
        actions={
          <Button onClick={refresh}>
            <RotateCw />
            {t("retry")}
          </Button>
        }
      />
    );
  }
  if (!page) {
    return (
      <div role="progressbar" aria-label={t("kvLoadingAriaLabel")} className={styles.loading}>
        <Skeleton rows={5} />
      </div>
    );
  }
  if (page.items.length === 0) {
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

function Pagination({ page, pageIndex, isLoading, turn }: KVPages) {
  const { t } = useTranslation("desktop");
  return (
    <footer className={styles.pages}>
      <span>{t("kvMatchCount", { value: formatNumber(page?.total ?? 0) })}</span>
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
