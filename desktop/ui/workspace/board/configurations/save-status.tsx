/*
 * Shows the state of the draft saves as an icon with text, announced to screen readers through a
 * status role. After a failure it adds a retry button, which calls back to the owner and is
 * disabled while the owner is busy.
 */
import { Check, RotateCw, TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../../kit/controls/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import type { DraftsState } from "./configuration-drafts.ts";
import styles from "./configuration-panel.module.css";

interface SaveStatusProps {
  status: DraftsState["status"];
  isDisabled: boolean;
  onRetry(): void;
}

export function SaveStatus({ status, isDisabled, onRetry }: SaveStatusProps) {
  const { t } = useTranslation("common");
  // Both lookups below have an entry for each status, so a new status needs an icon and a text
  // there.
  const hasFailed = status === "failed";
  return (
    <>
      <span role="status" className={styles.status} data-tone={hasFailed ? "danger" : undefined}>
        {{ saving: <Ring />, saved: <Check />, failed: <TriangleAlert /> }[status]}
        {{ saving: t("saving"), saved: t("saved"), failed: t("saveFailed") }[status]}
      </span>
      {hasFailed && (
        <DesktopIconButton size="sm" title={t("retry")} disabled={isDisabled} onClick={onRetry}>
          <RotateCw />
        </DesktopIconButton>
      )}
    </>
  );
}
