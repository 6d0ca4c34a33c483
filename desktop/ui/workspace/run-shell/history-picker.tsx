/*
 * Offers the history as a picker in the head of a sheet: a toolbar with the current title, a
 * button for a new entry or the way back, and a list with a search that opens on demand. The outer
 * component handles the toolbar and its context menu; `Choice` lives inside the opened list,
 * filters the entries, and closes the list before it carries out what was picked. Both read from
 * the same `history` and keep no selection themselves.
 */
import { ArrowLeft, Check, History as HistoryIcon, Plus } from "lucide-react";
import { useRef, useState, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton, SearchField } from "../../kit/controls/index.ts";
import { isComposing, walkWithinEnds } from "../../kit/focus/index.ts";
import { List, ListEntry } from "../../kit/lists/index.ts";
import { SheetPicker } from "../../kit/sheets/index.ts";
import { Ring } from "../../kit/states/index.ts";
import { isMatch, shortenFacts, type History, type HistoryEntry } from "./history.ts";
import styles from "./history-picker.module.css";
import { HISTORY_LOOKS, type HistoryKind } from "./texts.ts";

interface HistoryPickerProps {
  kind: HistoryKind;
  /** What the sheet shows. */
  title: string;
  history: History;
  /** The point is in the window. */
  onOpenMenu?(entry: HistoryEntry, x: number, y: number): void;
}

/** The history where there is no room for a list beside the sheet. */
export function HistoryPicker({ kind, title, history, onOpenMenu }: HistoryPickerProps) {
  const { t } = useTranslation("common");
  const { texts, hasPickerMenu } = HISTORY_LOOKS[kind];
  const { entries, selectedId, isLoading, isDisabled } = history;
  // False for kinds without a menu here, undefined if the selected entry isn't listed. In both
  // cases the handler below returns early.
  const selected = hasPickerMenu && entries.find(({ id }) => id === selectedId);
  return (
    <SheetPicker
      role="toolbar"
      aria-label={t(texts.toolbar)}
      icon={<HistoryIcon />}
      title={title}
      label={t(texts.selectWithName, { name: title })}
      listLabel={t(texts.select)}
      count={entries.length}
      isLoading={isLoading}
      disabled={isDisabled}
      onContextMenu={(event) => {
        // Within the open list, the menu is the browser's.
        const isInList = (event.target as HTMLElement).closest("[role=dialog]");
        // Returns before `preventDefault`, so in these cases the browser's menu still appears.
        if (!selected || !onOpenMenu || isInList) return;
        event.preventDefault();
        onOpenMenu(selected, event.clientX, event.clientY);
      }}
      actions={
        <DesktopIconButton
          title={history.backLabel ?? t(texts.new)}
          aria-label={history.backLabel ?? t(texts.toolbarNew)}
          disabled={history.isNewDisabled}
          onClick={history.onNew}
        >
          {history.backLabel ? <ArrowLeft /> : <Plus />}
        </DesktopIconButton>
      }
    >
      {(close) => <Choice kind={kind} history={history} onClose={close} />}
    </SheetPicker>
  );
}

interface ChoiceProps {
  kind: HistoryKind;
  history: History;
  onClose(): void;
}

function Choice({ kind, history, onClose }: ChoiceProps) {
  const { t } = useTranslation("common");
  const { texts, newNote } = HISTORY_LOOKS[kind];
  const { entries, selectedId, isLoading, isNew } = history;
  // Surrounds the search field and the list, so one key handler serves both and finds the options
  // of either kind, the new entry included.
  const choice = useRef<HTMLDivElement>(null);
  const [search, setSearch] = useState("");
  // The search runs on the entries as the history gives them; `shortenFacts` is applied only
  // afterwards, for display.
  const matches = entries.filter((entry) => isMatch(entry, search));

  // The list is closed first, so the action starts with the picker already told to go.
  function choose(action: () => void): void {
    onClose();
    action();
  }

  function walk(event: KeyboardEvent): void {
    // While a character is being composed, the arrows pick among the suggestions of the input
    // method.
    if (isComposing(event.nativeEvent)) return;
    // Read anew on each key press, because the search changes which options exist. Disabled ones
    // are left out, so the walk can't stop on them.
    const options = [...choice.current!.querySelectorAll<HTMLElement>("[role=option]:enabled")];
    // In the search field, Home and End belong to the text.
    if (!options.includes(event.target as HTMLElement) && !event.key.startsWith("Arrow")) return;
    walkWithinEnds(event, options);
  }

  // Asked only when no entry matches. A typed search comes first, since then the history itself
  // may well have entries; spaces alone don't count as one. After that, the note of the history
  // wins over the general texts for loading and for empty.
  function explainAbsence(): string {
    if (search.trim()) return t(texts.noMatches);
    return history.emptyNote ?? t(isLoading ? texts.loading : texts.empty);
  }

  return (
    <div ref={choice} className={styles.choice} onKeyDown={walk}>
      <SearchField
        type="search"
        aria-label={t(texts.search)}
        placeholder={t(texts.searchPlaceholder)}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
        onClear={() => setSearch("")}
        clearLabel={t(texts.clearSearch)}
      />
      <List role="listbox" aria-label={t(texts.available)} aria-busy={isLoading}>
        {newNote && (
          <ListEntry
            role="option"
            title={t(texts.new)}
            facts={[t(newNote)]}
            aria-selected={isNew === true}
            end={isNew ? <Check /> : <Plus />}
            disabled={history.isNewDisabled}
            onClick={() => choose(history.onNew)}
          />
        )}
        {matches.map(shortenFacts).map(({ id, title, facts, isBusy }) => (
          <ListEntry
            key={id}
            role="option"
            title={title}
            facts={facts}
            hasTwoFactRows
            aria-selected={id === selectedId}
            isBusy={isBusy}
            end={isBusy ? <Ring data-tone="running" /> : id === selectedId && <Check />}
            onClick={() => choose(() => history.onSelect(id))}
          />
        ))}
      </List>
      {matches.length === 0 && (
        <p role="status" className={styles.note}>
          {explainAbsence()}
        </p>
      )}
      {history.pager}
    </div>
  );
}
