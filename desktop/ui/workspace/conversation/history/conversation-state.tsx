import { Lock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Ring } from "../../../kit/states/index.ts";
import type { ConversationLine } from "./conversation-lines.ts";

/** At the end of a conversation's line. */
export function ConversationState({ isTitleLocked, isRunning }: ConversationLine) {
  const { t } = useTranslation("common");
  const running = t("runStatus.running");
  return (
    <>
      {isTitleLocked && <Lock role="img" aria-label={t("titleLocked")} />}
      {isRunning && (
        <span role="img" aria-label={running} title={running}>
          <Ring data-tone="running" />
        </span>
      )}
    </>
  );
}
