import { matchesSearch } from "@orvanta/shared/text-search";
import type { ReactNode } from "react";

/** A run or a conversation in the list. */
export interface HistoryEntry {
  id: string;
  title: string;
  /** What else there is to know, the last of it first to be left out. */
  facts?: string[];
  /** What its mark says, for whoever can't see it, and for the search. */
  state?: string;
  /** The same as it is stored: the search finds that as well. */
  storedState?: string;
  /** In front of the title. */
  mark?: ReactNode;
  /** Behind it. */
  end?: ReactNode;
  /** It still goes on. */
  isBusy?: boolean;
}

/** What leads to the sheet: the list of a project's runs or of its conversations. */
export interface History {
  /** In the order in which they are shown. */
  entries: HistoryEntry[];
  /** The one that the sheet shows. */
  selectedId?: string;
  onSelect(id: string): void;
  /** What begins a new one. */
  onNew(): void;
  /** Where one is shown alone, `onNew` leads back to the others, under this name. */
  backLabel?: string;
  /** The sheet shows what isn't in the list yet. */
  isNew?: boolean;
  isNewDisabled?: boolean;
  isDisabled?: boolean;
  isLoading?: boolean;
  /** Stands in place of the entries when there are none. */
  whenEmpty: ReactNode;
  /** Says in the picker why there are none; without it, that there are none. */
  emptyNote?: string;
  menu?: HistoryMenu;
  /** Below the entries, in the list as in the picker. */
  pager?: ReactNode;
  /** Near the end of the entries. */
  onEndReached?(): void;
}

export interface HistoryMenu {
  /** `MenuItem`s. The one that removes the entry follows them. */
  renderItems(entry: HistoryEntry): ReactNode;
  /** How much room it keeps below the pointer, in pixels. */
  height: number;
  /** Asks the user first. Without it, nothing can be removed. */
  removal?: HistoryRemoval;
}

interface HistoryRemoval {
  /** Of the menu's item. */
  label: string;
  /** What the question is about, and the question itself. */
  title: string;
  describe(entry: HistoryEntry): string;
  closeLabel: string;
  canRemove(entry: HistoryEntry): boolean;
  onRemove(id: string): void;
}

/** Far more than two rows can show. Whole books may have been given to a run. */
const MAX_FACT_LENGTH = 300;

/** The entry as it is drawn and read aloud; the search finds all of it. */
export function shortenFacts(entry: HistoryEntry): HistoryEntry {
  const facts = entry.facts?.map((fact) =>
    fact.length > MAX_FACT_LENGTH ? `${fact.slice(0, MAX_FACT_LENGTH)}…` : fact,
  );
  return { ...entry, facts };
}

/** A state that stands among the facts is told once. */
export function readDetails({ state = "", facts = [] }: HistoryEntry): string[] {
  return [...new Set([state, ...facts])].filter((text) => text !== "");
}

/** Case and surrounding blanks don't count. */
export function isMatch(entry: HistoryEntry, search: string): boolean {
  return matchesSearch([entry.title, entry.storedState ?? "", ...readDetails(entry)], search);
}
