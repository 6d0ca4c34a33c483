import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import styles from "./transcript.module.css";
import type { useMessagePaging } from "./use-message-paging.ts";

interface EarlierMessagesProps {
  paging: ReturnType<typeof useMessagePaging>;
  total: number;
}

/** Leads further back, for those who don't scroll. */
export function EarlierMessages({ paging, total }: EarlierMessagesProps) {
  const { t } = useTranslation("common");
  const { shownCount, hasHidden, remote, showEarlier } = paging;

  function readText(): string {
    if (remote.isLoading) return t("loadingEarlierMessages");
    if (remote.error) return t("retryLoadEarlierMessages");
    if (!hasHidden && remote.hasMore) return t("loadServerEarlierMessages");
    return t("loadEarlierMessagesShown", { count: shownCount, total });
  }

  return (
    <Button
      size="sm"
      variant="ghost"
      aria-label={t(remote.error ? "retryLoadEarlierMessages" : "loadEarlierMessages")}
      isBusy={remote.isLoading}
      className={styles.pager}
      onClick={() => void showEarlier()}
    >
      {readText()}
    </Button>
  );
}
