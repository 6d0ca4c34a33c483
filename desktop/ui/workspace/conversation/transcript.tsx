import { memo } from "react";
import { useTranslation } from "react-i18next";
import type { ConversationMessage } from "../../model/conversations/index.ts";
import { OutputItems, PendingUserInput } from "../output/index.ts";
import { cancelPendingUserInputRun, submitUserInput, useDesktopStore } from "../../store/index.ts";
import { AutoFollowScrollShell } from "../../kit/scroll/index.ts";
import { Ring } from "../../kit/states/index.ts";
import styles from "./conversation-view.module.css";

interface TranscriptProps {
  workflowId: string;
  messages: ConversationMessage[];
}

export function Transcript({ workflowId, messages }: TranscriptProps) {
  return (
    <AutoFollowScrollShell>
      <div className={styles.messages} role="log" aria-live="polite">
        {messages.map((message) =>
          message.role === "user" ? (
            <p key={message.id} className={styles.bubble}>
              {message.content}
            </p>
          ) : (
            <Answer key={message.id} workflowId={workflowId} message={message} />
          ),
        )}
      </div>
    </AutoFollowScrollShell>
  );
}

interface AnswerProps {
  workflowId: string;
  message: ConversationMessage;
}

/** What a run has said to the message before it, and what it asks. */
const Answer = memo(function Answer({ workflowId, message }: AnswerProps) {
  const { t } = useTranslation("common");
  const { items = [], runId, status } = message;
  const run = useDesktopStore((state) =>
    status === "running"
      ? state.localRunRecords[workflowId]?.find((record) => record.runId === runId)
      : undefined,
  );
  const request = run?.status === "waiting_for_input" ? run.pendingUserInput : undefined;
  return (
    <div className={styles.answer}>
      <OutputItems items={items} />
      {run && request && (
        <PendingUserInput
          key={request.requestId}
          run={run}
          request={request}
          onSubmitUserInput={submitUserInput}
          onCancelUserInput={cancelPendingUserInputRun}
        />
      )}
      {status === "running" && !request && (
        <p className={styles.working}>
          <Ring />
          {t("runStatus.running")}…
        </p>
      )}
    </div>
  );
});
