/*
 * Renders the entries as a listbox with a single tab stop and opens an entry's menu by right
 * click, by key or by its button. Each way ends in `onOpenMenu` with a point in the window, and
 * the two that use the mouse first move the focus to the row, because the menu is anchored to the
 * focused element. Arrow keys walk the rows, and scrolling near the end asks the history for more.
 */
import { Ellipsis } from "lucide-react";
import { useRef, useState, type KeyboardEvent, type MouseEvent, type UIEvent } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { focusWithoutScrolling, walkWithinEnds } from "../../kit/focus/index.ts";
import { List, ListEntry } from "../../kit/lists/index.ts";
import { readDetails, shortenFacts, type History, type HistoryEntry } from "./history.ts";
import { HISTORY_LOOKS, type HistoryKind } from "./texts.ts";

/** So near to its end, the list asks for more. */
const END_PX = 56;

interface HistoryListProps {
  kind: HistoryKind;
  history: History;
  /** The entry whose menu is open. */
  openMenuId?: string;
  /** The point is in the window. Absent where entries have no menu. */
  onOpenMenu?(entry: HistoryEntry, x: number, y: number): void;
}

/** One stop of the Tab key: the entry where the user was last, else the chosen one. */
export function HistoryList({ kind, history, openMenuId, onOpenMenu }: HistoryListProps) {
  const { t } = useTranslation("common");
  const { texts, isTitleOnly } = HISTORY_LOOKS[kind];
  const { entries, selectedId, isDisabled, whenEmpty, onEndReached } = history;
  const list = useRef<HTMLUListElement>(null);
  // Set on focus and not cleared when the focus leaves, so that Tab comes back to the same row.
  const [visitedId, setVisitedId] = useState<string>();
  // The hooks stand above this return because their number must not change when the list becomes
  // empty. Below it, there is at least one entry.
  if (entries.length === 0) return whenEmpty;

  const isListed = (id?: string) => entries.some((entry) => entry.id === id);
  // If the visited entry was removed, the selected one takes the tab stop, and if that isn't
  // listed either, the first. Without this fallback no row would have `tabIndex` 0, and the
  // keyboard could not reach the list.
  const tabStopId = [visitedId, selectedId].find(isListed) ?? entries[0]!.id;

  // The rectangle is measured in the window, as `clientX` and `clientY` are, so the menu gets the
  // same kind of point either way. It opens at the lower right corner of the element. Call it only
  // where `onOpenMenu` is given.
  function openMenuAt(entry: HistoryEntry, corner: Element): void {
    const { right, bottom } = corner.getBoundingClientRect();
    onOpenMenu!(entry, right, bottom);
  }

  function openMenuByPointer(event: MouseEvent<HTMLElement>, entry: HistoryEntry): void {
    // Without this, the browser's own menu would open as well.
    event.preventDefault();
    focusWithoutScrolling(event.currentTarget);
    // The menu key tells a press that no pointer has made.
    const isByKey = (event.nativeEvent as PointerEvent).pointerType === "";
    if (isByKey) openMenuAt(entry, event.currentTarget);
    else onOpenMenu!(entry, event.clientX, event.clientY);
  }

  function handleKey(event: KeyboardEvent<HTMLElement>, entry: HistoryEntry): void {
    // Tested before the walk, so where entries have a menu, the right arrow opens it and never
    // reaches `walkWithinEnds`.
    if (onOpenMenu && isMenuKey(event)) {
      event.preventDefault();
      openMenuAt(entry, event.currentTarget);
      return;
    }
    walkWithinEnds(event, [...list.current!.querySelectorAll<HTMLElement>("[role=option]")]);
  }

  function watchEnd({ currentTarget: pane }: UIEvent<HTMLElement>): void {
    // With a content height of 1000, scrolled by 600 in a pane of 350, 50 pixels remain, and more
    // is asked for. This happens on each scroll event within that range, so `onEndReached` must
    // bear being called repeatedly.
    if (pane.scrollHeight - pane.scrollTop - pane.clientHeight <= END_PX) onEndReached?.();
  }

  return (
    <List ref={list} role="listbox" aria-label={t(texts.list)} onScroll={watchEnd}>
      {entries.map(shortenFacts).map((entry) => {
        const { id, title } = entry;
        const details = readDetails(entry).join(" · ");
        return (
          <ListEntry
            key={id}
            role="option"
            data-entry-id={id}
            title={title}
            tooltip={isTitleOnly || !details ? title : `${title} · ${details}`}
            aria-label={details ? `${title} ${details}` : title}
            // The name says it all.
            aria-describedby={undefined}
            aria-selected={id === selectedId}
            aria-haspopup={onOpenMenu && "menu"}
            aria-keyshortcuts={onOpenMenu && "ArrowRight"}
            tabIndex={id === tabStopId ? 0 : -1}
            facts={isTitleOnly ? undefined : entry.facts}
            hasTwoFactRows
            mark={entry.mark}
            end={entry.end}
            isBusy={entry.isBusy}
            disabled={isDisabled}
            onClick={() => history.onSelect(id)}
            onFocus={() => setVisitedId(id)}
            onKeyDown={(event) => handleKey(event, entry)}
            onContextMenu={onOpenMenu && ((event) => openMenuByPointer(event, entry))}
            actions={
              onOpenMenu && (
                <DesktopIconButton
                  size="sm"
                  tabIndex={-1}
                  title={t("moreActions")}
                  aria-label={t(texts.moreActionsFor, { title })}
                  aria-haspopup="menu"
                  aria-expanded={id === openMenuId}
                  disabled={isDisabled}
                  onClick={({ currentTarget }) => {
                    // The button is no tab stop. The focus goes to the row first, so that the menu
                    // is anchored there, while its point is still the corner of the button.
                    const row = currentTarget.closest("li")!;
                    focusWithoutScrolling(row.querySelector("[role=option]"));
                    openMenuAt(entry, currentTarget);
                  }}
                >
                  <Ellipsis />
                </DesktopIconButton>
              )
            }
          />
        );
      })}
    </List>
  );
}

/** Not every keyboard has a menu key: the arrow that points at the button of the menu opens it, too. */
function isMenuKey({ key, shiftKey, altKey, metaKey }: KeyboardEvent): boolean {
  // Alt or Meta with an arrow is left to the browser and the system, which use such pairs for
  // moving through pages or text.
  if (key === "ArrowRight") return !altKey && !metaKey;
  return key === "ContextMenu" || (shiftKey && key === "F10");
}
