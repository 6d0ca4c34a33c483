/*
 * Loads key-value entries page by page for a repository and a set of filters. A place pairs the
 * question with the cursors that led to a page; a new place starts a request, and its answer is
 * recorded together with that place. Loading, error and visible rows are then derived by comparing
 * places by identity, so a place must be replaced and not changed.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import type { LocalWorkflowKVEntryPage } from "orvanta";
import { useEffect, useMemo, useState } from "react";
import { useSettled } from "../../../kit/controls/index.ts";
import { useServerReturn } from "../../../store/index.ts";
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

/** A page of what matches the filters. */
interface Place {
  question: KVBrowserFilters & { repository: ProjectKVRepository };
  /** What leads to this page, behind what led to those before it; the first page needs nothing. */
  cursors: (string | undefined)[];
}

/** What matches the filters, page by page. The rows in sight stay until others take their place. */
export function useKVPages(repository: ProjectKVRepository, filters: KVBrowserFilters): KVPages {
  const { scope, valueType } = filters;
  const query = useSettled(filters.query.trim(), SEARCH_DELAY_MS);
  // The memo keeps the question's identity stable between renders; the comparisons below depend on
  // it.
  const first = useMemo(
    (): Place => ({ question: { repository, query, scope, valueType }, cursors: [undefined] }),
    [repository, query, scope, valueType],
  );
  const [turned, setTurned] = useState(first);
  // Once a filter or the repository changes, the turned place belongs to an old question, and the
  // first page is wanted in that same render.
  const wanted = turned.question === first.question ? turned : first;
  const [answered, setAnswered] = useState<{ place: Place; error?: string }>();
  const [shown, setShown] = useState<{ place: Place; page: LocalWorkflowKVEntryPage }>();

  useEffect(() => {
    const { question, cursors } = wanted;
    const { repository: asked, ...options } = question;
    const channel = new RequestChannel();
    const load = async () => {
      const answer = await channel.ask((signal) =>
        asked.listEntries({ ...options, cursor: cursors.at(-1), signal }),
      );
      if (!answer) return;
      const { data: page, failure } = answer;
      setAnswered({
        place: wanted,
        error: page ? undefined : failure || translateDesktop("kvLoadDataFailed"),
      });
      // A failed request leaves the last page shown.
      if (page) setShown({ place: wanted, page });
    };
    void load();
    return () => channel.cancel();
  }, [wanted]);

  const isLoading = answered?.place !== wanted;
  // Rows stay while pages of the same question load; for another question there is no page until
  // its answer arrives.
  const { place, page } = shown?.place.question === wanted.question ? shown : { place: first };

  function turn(by: -1 | 1): void {
    if (!page || isLoading) return;
    // Steps start from the page shown, not the one wanted: if going from page 1 to 2 failed,
    // another step forward asks for page 2 again.
    const { question, cursors } = place;
    if (by < 0 && cursors.length > 1) setTurned({ question, cursors: cursors.slice(0, -1) });
    if (by > 0 && page.hasMore && page.nextCursor) {
      setTurned({ question, cursors: [...cursors, page.nextCursor] });
    }
  }

  const error = isLoading ? undefined : answered.error;
  // The copy is a new place with the same question, so the effect runs again while the rows stay.
  const refresh = () => setTurned({ ...first });
  useServerReturn(error !== undefined, refresh);
  return { page, pageIndex: place.cursors.length - 1, isLoading, error, refresh, turn };
}
