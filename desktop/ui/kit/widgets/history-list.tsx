import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./button.tsx";
import styles from "./history-list.module.css";

interface HistoryEntry {
  id: string;
  title: string;
  detail: ReactNode;
  /** What still goes on must be ended first. */
  isRunning: boolean;
}

export interface HistoryListProps {
  title: string;
  /** Stands in place of the entries when there are none. */
  emptyText?: string;
  entries: HistoryEntry[];
  selectedId?: string;
  onSelect(id: string): void;
  removeLabel: string;
  /** Asks the user first. Answers whether the entry is gone. */
  onRemove(entry: HistoryEntry): Promise<boolean>;
  /** What can be done beside choosing an entry. */
  children?: ReactNode;
}

/** The column at the side of a project: what has happened there, newest first. */
export function HistoryList(props: HistoryListProps) {
  const { title, emptyText, entries, selectedId, onSelect, removeLabel, onRemove } = props;

  /** Whoever removes several goes on with the next one. */
  async function remove(entry: HistoryEntry, row: Element | null): Promise<void> {
    const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
    if (await onRemove(entry)) neighbour?.querySelector("button")?.focus();
  }

  return (
    <aside className={styles.list} aria-label={title}>
      <h2 className={styles.title}>{title}</h2>
      {props.children}
      {entries.length === 0 && <p className={styles.empty}>{emptyText}</p>}
      <ul className={styles.entries}>
        {entries.map((entry) => (
          <li key={entry.id} className={styles.row}>
            <button
              type="button"
              className={styles.entry}
              aria-current={entry.id === selectedId || undefined}
              onClick={() => onSelect(entry.id)}
            >
              <span className={styles.name} title={entry.title}>
                {entry.title}
              </span>
              {entry.detail}
            </button>
            {!entry.isRunning && (
              <Button
                variant="quiet"
                className={styles.remove}
                aria-label={`${removeLabel}: ${entry.title}`}
                title={removeLabel}
                onClick={(event) => void remove(entry, event.currentTarget.closest("li"))}
              >
                <Trash2 aria-hidden />
              </Button>
            )}
          </li>
        ))}
      </ul>
    </aside>
  );
}
