import type { LocalWorkflowKVEntryPage } from "orvanta";
import { useEffect, useRef, useState } from "react";
import { translateDesktop } from "@orvanta/shared/i18n";
import { RequestChannel } from "../sources/index.ts";
import type { KVBrowserFilters, ProjectKVRepository } from "./kv-repository.ts";

const SEARCH_DELAY_MS = 250;

export interface KVPages {
  page?: LocalWorkflowKVEntryPage;
  pageIndex: number;
  isLoading: boolean;
  error?: string;
  /** From the first page on. */
  refresh(): void;
  turn(by: -1 | 1): void;
}

/** What matches the filters, page by page. The rows in sight stay until others take their place. */
export function useKVPages(repository: ProjectKVRepository, filters: KVBrowserFilters): KVPages {
  const { scope, valueType } = filters;
  const query = useDebounced(filters.query.trim());
  const [page, setPage] = useState<LocalWorkflowKVEntryPage>();
  const [pageIndex, setPageIndex] = useState(0);
  const [isLoading, setIsLoading] = useState(true);
  const [error, setError] = useState<string>();
  const [channel] = useState(() => new RequestChannel());
  /** What leads to each page that was seen. */
  const cursors = useRef<(string | undefined)[]>([undefined]);

  async function load(index: number): Promise<void> {
    setIsLoading(true);
    setError(undefined);
    const cursor = cursors.current[index];
    const answer = await channel.ask((signal) =>
      repository.listEntries({ query, scope, valueType, cursor, signal }),
    );
    if (!answer) return;
    setIsLoading(false);
    if (answer.data) {
      setPage(answer.data);
      setPageIndex(index);
    } else {
      setError(answer.failure || translateDesktop("kvLoadDataFailed"));
    }
  }

  function refresh(): void {
    cursors.current = [undefined];
    void load(0);
  }

  useEffect(() => {
    setPage(undefined);
    setPageIndex(0);
    refresh();
    return () => channel.cancel();
  }, [repository, query, scope, valueType]);

  function turn(by: -1 | 1): void {
    if (!page || isLoading) return;
    const index = pageIndex + by;
    if (by > 0) {
      if (!page.hasMore || !page.nextCursor) return;
      cursors.current[index] = page.nextCursor;
    }
    if (index >= 0) void load(index);
  }

  return { page, pageIndex, isLoading, error, refresh, turn };
}

/** The text as it has been for a moment. */
function useDebounced(text: string): string {
  const [settled, setSettled] = useState(text);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [text]);
  return settled;
}
