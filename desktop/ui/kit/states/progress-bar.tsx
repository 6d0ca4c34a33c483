import styles from "./progress-bar.module.css";

interface ProgressBarProps {
  "aria-label": string;
  /** What the value means. */
  "aria-valuetext"?: string;
  /** In per cent. Without it nobody knows how long it still takes. */
  value?: number;
  /** It stands still, because somebody wants it to. */
  isPaused?: boolean;
  /** Nothing that it could come to: a pattern fills it, and it has no value. */
  isUnlimited?: boolean;
}

/** How far something has come. Beside it stand words that say the same. */
export function ProgressBar(props: ProgressBarProps) {
  const { value, isPaused, isUnlimited, ...attributes } = props;
  const range = value === undefined ? {} : { "aria-valuemin": 0, "aria-valuemax": 100 };
  return (
    <div
      role="progressbar"
      {...attributes}
      {...range}
      aria-valuenow={value}
      data-paused={isPaused || undefined}
      data-unlimited={isUnlimited || undefined}
      className={styles.bar}
    >
      <span style={value === undefined ? undefined : { width: `${value}%` }} />
    </div>
  );
}
