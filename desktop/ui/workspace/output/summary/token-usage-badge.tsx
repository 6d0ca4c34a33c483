import { Coins } from "lucide-react";
import type { TokenUsageAggregate } from "../../../model/runs/index.ts";
import {
  formatTokenUsageCompact,
  formatTokenUsageDetails,
  formatTokenUsageTooltipRows,
} from "../../../model/runs/index.ts";
import styles from "./summary.module.css";

/** What a run has used of its models. Its details are a tooltip, also for the keyboard. */
export function TokenUsageBadge({ usage }: { usage: TokenUsageAggregate }) {
  const rows = formatTokenUsageTooltipRows(usage).map(({ label, value }) => `${label} ${value}`);
  return (
    <span
      className={styles.badge}
      tabIndex={0}
      role="img"
      title={rows.join("\n")}
      aria-label={formatTokenUsageDetails(usage)}
    >
      <Coins />
      {formatTokenUsageCompact(usage)}
    </span>
  );
}
