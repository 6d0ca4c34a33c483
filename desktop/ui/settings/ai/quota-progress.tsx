/*
 * Shows one spending limit as text and a bar, with a separate form for a limit that doesn't exist.
 */
import { useTranslation } from "react-i18next";
import { ProgressBar } from "../../kit/states/index.ts";
import { formatUsd, measureQuota } from "./catalog.ts";
import styles from "./quota-progress.module.css";

interface QuotaProgressProps {
  label: string;
  /** In US dollars; null is unlimited. */
  limit: number | null;
  usage: number;
  /** Computed where the server doesn't tell. */
  remaining?: number | null;
}

/** How much of what may be spent in a time is used up. */
export function QuotaProgress({ label, limit, usage, remaining }: QuotaProgressProps) {
  const { t } = useTranslation("desktop");
  const name = t("quotaProgressAria", { label });
  // Compared with null and not by truthiness, because a limit of 0 is a real limit and must not
  // read as unlimited.
  if (limit === null) {
    return (
      <div className={styles.quota}>
        <span>{t("quotaWithLabel", { label })}</span>
        <span>{t("unlimited")}</span>
        <ProgressBar aria-label={name} aria-valuetext={t("unlimited")} isUnlimited />
        <small>{t("unlimitedQuotaDescription")}</small>
      </div>
    );
  }
  const used = `${formatUsd(usage)} / ${formatUsd(limit)}`;
  const percent = measureQuota(limit, usage);
  // A remaining amount of 0 from the server is kept, as ?? replaces just null and undefined. The
  // computed one stops at zero: 15 used of 12 gives 0, not -3.
  return (
    <div className={styles.quota} data-tone={percent === 100 ? "warning" : undefined}>
      <span>{t("quotaWithLabel", { label })}</span>
      <span>{used}</span>
      <ProgressBar
        aria-label={name}
        aria-valuetext={t("quotaUsedText", { usage: used })}
        value={percent}
      />
      <small>
        {t("quotaRemainingText", {
          remaining: formatUsd(remaining ?? Math.max(0, limit - usage)),
        })}
      </small>
    </div>
  );
}
