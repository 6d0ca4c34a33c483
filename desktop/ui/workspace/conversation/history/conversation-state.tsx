import { Lock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StatusMark } from "../../../projects/run-status/index.ts";
import type { ConversationLine } from "./conversation-lines.ts";

/** At the end of a conversation's line. */
export function ConversationState({ isTitleLocked, isRunning, isWaiting }: ConversationLine) {
  const { t } = useTranslation("common");
  return (
    <>
      {isTitleLocked && <Lock role="img" aria-label={t("titleLocked")} />}
      {isRunning && <StatusMark status={isWaiting ? "waiting_for_input" : "running"} />}
    </>
  );
}
