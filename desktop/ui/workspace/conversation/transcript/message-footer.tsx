/*
 * Draws what stands below a message: buttons and a duration once its run has ended, and token
 * usage where that is wanted and known. The two parts are decided apart, so a message that is
 * still running can show its usage without the buttons. The view marked as active is read from the
 * store, and opening one goes back through the store.
 */
import { measureDuration } from "@orvanta/shared/records";
import { useTranslation } from "react-i18next";
import type { ConversationMessage } from "../../../model/conversations/index.ts";
import { hasTokenUsage } from "../../../model/runs/index.ts";
import {
  openWorkspaceDiagnostic,
  readShownDiagnostic,
  useDesktopStore,
} from "../../../store/index.ts";
import { RunDurationBadge, RunResultActions, TokenUsageBadge } from "../../output/index.ts";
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
  // A message without a run and one that is still running both give undefined, so one check covers
  // the two.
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
  // For any run but the selected one this is null, so no view is marked there.
  const shown = useDesktopStore((state) =>
    state.selectedRun?.runId === runId ? readShownDiagnostic(state) : null,
  );
  // The store says "diagram" where the buttons say "trace". The name is exchanged here for the
  // marked view, and back again in onOpen.
  return (
    <RunResultActions
      activeView={shown === "diagram" ? "trace" : (shown ?? undefined)}
      copyAriaLabel={t("copyMessage")}
      outputMarkdown={message.content}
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
