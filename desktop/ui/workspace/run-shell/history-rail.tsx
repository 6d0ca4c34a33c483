/*
 * Lays out the history as a side panel: a head with the button for a new entry and the one that
 * hides the panel, then the list, the pager, and a handle to resize it all. Entries and actions
 * come from `history`, the width from `sidebar`, and the menu callbacks are passed through to the
 * list. The small ring in the head shows only while entries are being loaded again; an empty list
 * shows the history's own `whenEmpty` instead.
 */
import { ArrowLeft, PanelLeftClose, Plus } from "lucide-react";
import { useId, useRef, type Ref } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { DesktopMenuButton, TwoLines } from "../../kit/lists/index.ts";
import { PanelHandle, useSurroundingWidth } from "../../kit/panels/index.ts";
import { Ring } from "../../kit/states/index.ts";
import { HistoryList } from "./history-list.tsx";
import type { History, HistoryEntry } from "./history.ts";
import styles from "./run-shell.module.css";
import { MAX_WIDTH, MIN_SHEET_WIDTH, MIN_WIDTH, type HistorySidebar } from "./sidebar.ts";
import { HISTORY_LOOKS, type HistoryKind } from "./texts.ts";

interface HistoryRailProps {
  kind: HistoryKind;
  history: History;
  /**
   * Holds the width the user has set. The handle reads it from `layout.width` and reports a drag
   * through `setWidth`.
   */
  sidebar: HistorySidebar;
  hideButtonRef: Ref<HTMLButtonElement>;
  onHide(): void;
  openMenuId?: string;
  onOpenMenu?(entry: HistoryEntry, x: number, y: number): void;
}

/** The history on the desk, beside the sheet. */
export function HistoryRail(props: HistoryRailProps) {
  const { kind, history, sidebar, onHide } = props;
  const { t } = useTranslation("common");
  const { texts, newNote } = HISTORY_LOOKS[kind];
  // With a `backLabel`, the head button changes its label and its arrow icon together, but a click
  // still calls `onNew`. The same button carries `data-new-entry`, by which the focus finds it
  // once the last entry has been removed.
  const newLabel = history.backLabel ?? t(texts.new);
  // Ties the note under the label to the button as its description. The button refers to it only
  // if this kind has a note.
  const newNoteId = useId();
  return (
    <>
      <aside
        aria-label={t(texts.rail)}
        data-slot="rwi-workspace-sidebar"
        className={styles.sidebar}
      >
        <header className={styles.head}>
          <DesktopMenuButton
            data-new-entry
            title={newLabel}
            aria-label={newLabel}
            aria-describedby={newNote && newNoteId}
            aria-current={history.isNew || undefined}
            disabled={history.isNewDisabled}
            onClick={history.onNew}
          >
            {history.backLabel ? <ArrowLeft /> : <Plus />}
            <TwoLines title={newLabel} detailId={newNoteId}>
              {newNote && t(newNote)}
            </TwoLines>
          </DesktopMenuButton>
          {history.isLoading && history.entries.length > 0 && (
            <span
              role="status"
              className={styles.refreshing}
              aria-label={t(texts.refreshing)}
              title={t(texts.refreshing)}
            >
              <Ring />
            </span>
          )}
          <DesktopIconButton ref={props.hideButtonRef} title={t(texts.hide)} onClick={onHide}>
            <PanelLeftClose />
          </DesktopIconButton>
        </header>
        <HistoryList
          kind={kind}
          history={history}
          openMenuId={props.openMenuId}
          onOpenMenu={props.onOpenMenu}
        />
        {history.pager}
      </aside>
      <RailHandle kind={kind} sidebar={sidebar} />
    </>
  );
}

/** However wide the user likes the list, the sheet keeps its room. */
function RailHandle({ kind, sidebar }: Pick<HistoryRailProps, "kind" | "sidebar">) {
  const { t } = useTranslation("common");
  const { texts } = HISTORY_LOOKS[kind];
  const handle = useRef<HTMLDivElement>(null);
  // The width of the surrounding shell and not of the window, as list and sheet share just that
  // space.
  const shellWidth = useSurroundingWidth(handle, "[data-run-shell]");
  // Suppose MIN_WIDTH is 200, MAX_WIDTH 400 and MIN_SHEET_WIDTH 500. A shell of 800 then allows
  // 300, one of 1000 allows 400, and one of 600 still allows 200, since the lower bound wins.
  // Without it, the maximum could fall below the minimum. The stored width isn't changed here,
  // only capped for the handle, so a wide setting counts again once the shell grows.
  const maxWidth = Math.max(MIN_WIDTH, Math.min(MAX_WIDTH, shellWidth - MIN_SHEET_WIDTH));
  return (
    <PanelHandle
      ref={handle}
      label={t(texts.resize)}
      title={t(texts.dragToResize)}
      size={Math.min(sidebar.layout.width, maxWidth)}
      minSize={MIN_WIDTH}
      maxSize={maxWidth}
      resizeEdge="right"
      largeStep={16}
      data-slot="rwi-workspace-sidebar-resizer"
      onSizeChange={sidebar.setWidth}
    />
  );
}
