import { useEffect, useRef, useState, type RefObject } from "react";
import {
  readHomeProjectsViewState,
  writeHomeProjectsViewState,
  type HomeProjectsViewState,
  type HomeScope,
} from "./view-state.ts";

type HomeChoices = Omit<HomeProjectsViewState, "scrollTop">;

const NO_FILTER = { search: "", kind: "all", sort: "name" } as const;

export interface HomeView extends HomeChoices {
  /** Whether entries may be left out; their order leaves out none. */
  isFiltered: boolean;
  /** Whether there is something to reset. */
  isChanged: boolean;
  /** The list begins at its top again. */
  change(changed: Partial<HomeChoices>): void;
  changeScope(scope: HomeScope): void;
  reset(): void;
  /** The element in which the entries scroll. */
  listRef: RefObject<HTMLElement | null>;
  noteScroll(): void;
  /** To be called as soon as there are entries to scroll. */
  restoreScroll(): void;
}

/** What the user has chosen to see on the home page, kept across restarts. */
export function useHomeView(): HomeView {
  const [stored] = useState(readHomeProjectsViewState);
  const [choices, setChoices] = useState<HomeChoices>(stored);
  const scrollTop = useRef(stored.scrollTop);
  const listRef = useRef<HTMLElement>(null);

  const store = () => writeHomeProjectsViewState({ ...choices, scrollTop: scrollTop.current });
  useEffect(store, [choices]);

  function change(changed: Partial<HomeChoices>): void {
    scrollTop.current = 0;
    listRef.current!.scrollTop = 0;
    setChoices((current) => ({ ...current, ...changed }));
  }

  const isFiltered = choices.search.trim() !== "" || choices.kind !== NO_FILTER.kind;
  return {
    ...choices,
    isFiltered,
    isChanged: isFiltered || choices.sort !== NO_FILTER.sort,
    change,
    changeScope(scope) {
      if (scope === choices.scope) return;
      // There are no folders on a server.
      const isLost = scope === "cloud" && choices.kind === "folder";
      change({ scope, ...(isLost && { kind: "all" }) });
    },
    reset: () => change(NO_FILTER),
    listRef,
    noteScroll() {
      scrollTop.current = listRef.current!.scrollTop;
      store();
    },
    restoreScroll() {
      listRef.current!.scrollTop = scrollTop.current;
    },
  };
}
