import { ChevronDown, History, RotateCw } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { DesktopMenuButton, TwoLines } from "../../../kit/lists/index.ts";
import { Alert, Ring } from "../../../kit/states/index.ts";
import type { useEarlierPages } from "../earlier-pages.ts";

interface EarlierConversationsProps {
  shownCount: number;
  /** Of those that the page holds. */
  total: number;
  remote: ReturnType<typeof useEarlierPages>;
  onLoad(): void;
}

/** Below the list, for those who don't scroll. */
export function EarlierConversations(props: EarlierConversationsProps) {
  const { shownCount, total, remote, onLoad } = props;
  const { isLoading, error } = remote;
  const { t } = useTranslation("common");
  const detailId = useId();
  const Icon = isLoading ? Ring : error ? RotateCw : History;

  function readTitle(): string {
    if (isLoading) return t("loadingEarlierConversations");
    return t(error ? "reloadEarlierConversations" : "viewMoreConversations");
  }

  function readDetail(): string {
    if (shownCount < total) return t("shownConversationCount", { count: shownCount, total });
    if (error) return t("lastLoadIncomplete");
    return t("shownConversationCountFromServer", { count: shownCount });
  }

  return (
    <>
      {error && <Alert message={error} />}
      <DesktopMenuButton
        aria-label={t(error ? "retryLoadEarlierConversations" : "loadEarlierConversations")}
        aria-describedby={detailId}
        disabled={isLoading}
        onClick={onLoad}
      >
        <Icon />
        <TwoLines title={readTitle()} detailId={detailId}>
          {readDetail()}
        </TwoLines>
        {!isLoading && <ChevronDown />}
      </DesktopMenuButton>
    </>
  );
}
