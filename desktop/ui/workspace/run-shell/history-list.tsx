import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { List, ListEntry } from "../../kit/lists/index.ts";

export interface HistoryEntry {
  id: string;
  title: string;
  /** What else there is to know; without it the entry has one line. */
  facts?: ReactNode[];
  /** The state, in front of the title or behind it. */
  mark?: ReactNode;
  end?: ReactNode;
  isBusy?: boolean;
  /** What still goes on must be ended first. */
  canRemove: boolean;
}

interface HistoryListProps {
  label: string;
  /** Stands in place of the entries when there are none. */
  whenEmpty: ReactNode;
  entries: HistoryEntry[];
  selectedId?: string;
  onSelect(id: string): void;
  removeLabel: string;
  /** Asks the user first. Answers whether the entry is gone. */
  onRemove(entry: HistoryEntry): Promise<boolean>;
}

/** What has happened in a project, newest first. */
export function HistoryList(props: HistoryListProps) {
  const { label, whenEmpty, entries, selectedId, onSelect, removeLabel, onRemove } = props;

  /** Whoever removes several goes on with the next one. */
  async function remove(entry: HistoryEntry, row: Element | null): Promise<void> {
    const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
    if (await onRemove(entry)) neighbour?.querySelector("button")?.focus();
  }

  if (entries.length === 0) return whenEmpty;
  return (
    <List aria-label={label}>
      {entries.map((entry) => (
        <ListEntry
          key={entry.id}
          title={entry.title}
          facts={entry.facts}
          mark={entry.mark}
          end={entry.end}
          isCurrent={entry.id === selectedId}
          isBusy={entry.isBusy}
          onClick={() => onSelect(entry.id)}
          actions={
            entry.canRemove && (
              <DesktopIconButton
                size="sm"
                title={removeLabel}
                aria-label={`${removeLabel}: ${entry.title}`}
                onClick={(event) => void remove(entry, event.currentTarget.closest("li"))}
              >
                <Trash2 />
              </DesktopIconButton>
            )
          }
        />
      ))}
    </List>
  );
}
