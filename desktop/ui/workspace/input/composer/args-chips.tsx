import { Chip } from "../../../kit/states/index.ts";
import styles from "./composer.module.css";

/** One chip for each argument, as a run receives it. */
export function ArgsChips({ args, empty }: { args: string[]; empty: string }) {
  if (args.length === 0) return <span className={styles.empty}>{empty}</span>;
  return (
    <span className={styles.chips}>
      {args.map((arg, place) => (
        // Two arguments can be the same.
        <Chip key={place} title={arg}>
          <code>{arg === "" ? '""' : arg}</code>
        </Chip>
      ))}
    </span>
  );
}
