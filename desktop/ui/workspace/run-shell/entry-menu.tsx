/*
 * Remembers which entry has its menu open and which one is waiting for the answer about its
 * removal, and builds the menu and the dialog for them. The caller hands `openMenu` to whatever
 * shows the entries and renders `element`. The removal item only stores an id; the entry goes when
 * the dialog is confirmed. A history without a `menu` yields no `openMenu`, which the list takes
 * as entries without menus.
 */
import { Trash2 } from "lucide-react";
import { useRef, useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { Menu, MenuHeader, MenuItem, MenuSeparator } from "../../kit/overlays/index.ts";
import type { History, HistoryEntry } from "./history.ts";
import { RemovalDialog } from "./removal-dialog.tsx";
import { HISTORY_LOOKS, type HistoryKind } from "./texts.ts";

/**
 * The point is part of the menu's key, so opening the menu for the same entry at another place
 * mounts a new one there.
 */
interface EntryMenuState {
  entryId: string;
  x: number;
  y: number;
}

/** What can be done to an entry, and the question before it is removed. `shellRef` is around all entries. */
export function useEntryMenu(
  kind: HistoryKind,
  history: History,
  shellRef: RefObject<HTMLElement | null>,
) {
  const { t } = useTranslation("common");
  const anchor = useRef<HTMLElement>(null);
  const [opened, setOpened] = useState<EntryMenuState>();
  const [removedId, setRemovedId] = useState<string>();
  // State holds ids only, and the entries are looked up on each render. If an entry vanishes from
  // the history, its menu or dialog goes with it and no stale title is shown.
  const find = (id?: string) => history.entries.find((entry) => entry.id === id);
  const [entry, removed] = [find(opened?.entryId), find(removedId)];
  const { menu } = history;
  const removal = menu?.removal;

  function open({ id }: HistoryEntry, x: number, y: number): void {
    // The anchor is whatever has the focus at this moment, so callers must move the focus first.
    // The history list focuses the row before it gets here.
    anchor.current = document.activeElement as HTMLElement;
    setOpened({ entryId: id, x, y });
  }

  return {
    openMenu: menu && open,
    openMenuId: entry?.id,
    element: (
      <>
        {menu && entry && (
          <Menu
            key={`${entry.id} ${opened!.x} ${opened!.y}`}
            anchorRef={anchor}
            ariaLabel={t(HISTORY_LOOKS[kind].texts.menu)}
            point={{ x: opened!.x, y: opened!.y, height: menu.height }}
            onClose={() => setOpened(undefined)}
          >
            <MenuHeader>{entry.title}</MenuHeader>
            {menu.renderItems(entry)}
            {removal && (
              <>
                <MenuSeparator />
                <MenuItem
                  icon={<Trash2 />}
                  tone="danger"
                  disabled={!removal.canRemove(entry)}
                  onSelect={() => setRemovedId(entry.id)}
                >
                  {removal.label}
                </MenuItem>
              </>
            )}
          </Menu>
        )}
        {removal && removed && (
          <RemovalDialog
            title={removal.title}
            question={removal.describe(removed)}
            closeLabel={removal.closeLabel}
            onCancel={() => setRemovedId(undefined)}
            onRemove={() => {
              setRemovedId(undefined);
              removal.onRemove(removed.id);
            }}
            findNextFocus={() => findNextFocus(shellRef.current!, removed.id)}
          />
        )}
      </>
    ),
  };
}

/** Whoever removes several goes on with the next one, at the end with the one before. */
function findNextFocus(shell: HTMLElement, removedId: string): HTMLElement | null {
  const rows = [...shell.querySelectorAll<HTMLElement>("[data-entry-id]:enabled")];
  const place = rows.findIndex((row) => row.dataset.entryId === removedId);
  // Of the rows A, B and C, removing B leads to C, and removing C leads to B. A sole row leads to
  // the button for a new entry. If the row is already gone, `place` is -1 and the first row is
  // taken.
  return rows[place + 1] ?? rows[place - 1] ?? shell.querySelector("[data-new-entry]:enabled");
}
