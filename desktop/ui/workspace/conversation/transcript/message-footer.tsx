import { measureDuration } from "@orvanta/shared/records";
import { useTranslation } from "react-i18next";
import type { ConversationMessage } from "../../../model/conversations/index.ts";
import { formatOutputText, isAnsweredQuestionItem } from "../../../model/output/index.ts";
import { hasTokenUsage } from "../../../model/runs/index.ts";
import {
  openWorkspaceDiagnostic,
  readShownDiagnostic,
  useDesktopStore,
} from "../../../store/index.ts";
import {
  isInlineOutputItem,
  RunDurationBadge,
  RunResultActions,
  TokenUsageBadge,
} from "../../output/index.ts";
import styles from "./transcript.module.css";

export interface MessageFooterProps {
  message: ConversationMessage;
  showTokenUsage: boolean;
  canInspectRuns: boolean;
}

/** What else there is to see of the run that has answered. */
export function MessageFooter(props: MessageFooterProps) {
  const { message, showTokenUsage, canInspectRuns } = props;
  const { runId, status, createdAt, updatedAt, tokenUsage } = message;
  const endedRunId = status === "running" ? undefined : runId;
  const hasUsage = showTokenUsage && hasTokenUsage(tokenUsage);
  if (!endedRunId && !hasUsage) return undefined;
  return (
    <footer className={styles.footer} aria-live="off">
      {endedRunId && (
        <>
          <ResultActions message={message} runId={endedRunId} canInspectRuns={canInspectRuns} />
          <RunDurationBadge durationMs={measureDuration(createdAt, updatedAt, undefined)} />
        </>
      )}
      {hasUsage && <TokenUsageBadge usage={tokenUsage!} />}
    </footer>
  );
}

interface ResultActionsProps {
  message: ConversationMessage;
  runId: string;
  canInspectRuns: boolean;
}

function ResultActions({ message, runId, canInspectRuns }: ResultActionsProps) {
  const { t } = useTranslation("common");
  const shown = useDesktopStore((state) =>
    state.selectedRun?.runId === runId ? readShownDiagnostic(state) : null,
  );
  return (
    <RunResultActions
      activeView={shown === "diagram" ? "trace" : (shown ?? undefined)}
      copyAriaLabel={t("copyMessage")}
      outputMarkdown={readAnswerText(message)}
      items={message.items}
      onOpen={
        canInspectRuns
          ? (view) =>
              void openWorkspaceDiagnostic(view === "trace" ? "diagram" : view, {
                runId,
                toggle: true,
              })
          : undefined
      }
    />
  );
}

/** What an answer says, when it is nothing but text. */
function readAnswerText({ content, items = [] }: ConversationMessage): string {
  const isText = items.every((item) => isInlineOutputItem(item) || isAnsweredQuestionItem(item));
  if (content.trim() !== "" || !isText) return content;
  const texts = items.map((item) => {
    const text = formatOutputText(item.content);
    return isAnsweredQuestionItem(item) ? `${item.title}\n${text}`.trim() : text;
  });
  return texts.join("\n\n");
}
