import styles from "./unsaved-mark.module.css";

/** Beside what has changes that are not saved yet. */
export function UnsavedMark({ label }: { label: string }) {
  return <span role="img" aria-label={label} title={label} className={styles.mark} />;
}
