import type { ReactNode } from "react";
import styles from "./history-list.module.css";

export interface HistoryListProps {
  title: string;
  /** Stands in place of the entries when there are none. */
  emptyText?: string;
  entries: { id: string; title: string; detail: ReactNode }[];
  selectedId?: string;
  onSelect(id: string): void;
  /** What can be done beside choosing an entry. */
  children?: ReactNode;
}

/** The column at the side of a project: what has happened there, newest first. */
export function HistoryList(props: HistoryListProps) {
  const { title, emptyText, entries, selectedId, onSelect, children } = props;
  return (
    <aside className={styles.list} aria-label={title}>
      <h2 className={styles.title}>{title}</h2>
      {children}
      {entries.length === 0 && <p className={styles.empty}>{emptyText}</p>}
      <ul className={styles.entries}>
        {entries.map((entry) => (
          <li key={entry.id}>
            <button
              type="button"
              className={styles.entry}
              aria-current={entry.id === selectedId || undefined}
              onClick={() => onSelect(entry.id)}
            >
              <span className={styles.name}>{entry.title}</span>
              {entry.detail}
            </button>
          </li>
        ))}
      </ul>
    </aside>
  );
}
