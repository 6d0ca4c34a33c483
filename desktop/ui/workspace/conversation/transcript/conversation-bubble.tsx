import { readRawString } from "@orvanta/shared/json";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { ViewBoundary } from "../../../kit/late-view/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import type { ConversationMessage } from "../../../model/conversations/index.ts";
import { isFailureOutputItem } from "../../../model/output/index.ts";
import { formatRunStatusLabel } from "../../../model/runs/index.ts";
import { openAttachment, resolveAttachmentPreview } from "../../../store/index.ts";
import { AttachmentStrip } from "../../input/attachments/index.ts";
import {
  Failure,
  NotShown,
  OutputColumn,
  OutputItemsContent,
  RunDurationBadge,
} from "../../output/index.ts";
import {
  ProjectIdentityBadge,
  ViewerIdentityBadge,
  type ConversationProjectIdentity,
  type ConversationViewerIdentity,
} from "../identity/index.ts";
import { MessageFooter, type MessageFooterProps } from "./message-footer.tsx";
import styles from "./transcript.module.css";

interface ConversationBubbleProps extends MessageFooterProps {
  project: ConversationProjectIdentity;
  viewer?: ConversationViewerIdentity;
  /** Of the run that somebody has come to see. */
  isFocused: boolean;
}

/** One message. While an answer streams it alone is drawn again, and not those above it. */
export const ConversationBubble = memo(function ConversationBubble(props: ConversationBubbleProps) {
  const { message, project, viewer, isFocused } = props;
  const { role, runId, attachments = [] } = message;
  const { t } = useTranslation("common");
  const isUser = role === "user";
  return (
    <article
      aria-label={isUser ? viewer?.displayName?.trim() || t("you") : project.projectName}
      className={styles.message}
      data-role={role}
      data-run-id={runId}
      data-focused-run={isFocused || undefined}
    >
      {!isUser && <ProjectIdentityBadge identity={project} />}
      <div className={styles.cluster}>
        {attachments.length > 0 && (
          <AttachmentStrip
            thumbnail
            attachments={attachments}
            onOpenAttachment={openAttachment}
            onResolveAttachmentPreview={resolveAttachmentPreview}
          />
        )}
        {isUser ? <Prompt message={message} /> : <Answer message={message} />}
        {!isUser && <MessageFooter {...props} />}
      </div>
      {isUser && <ViewerIdentityBadge identity={viewer} />}
    </article>
  );
});

/** As it was typed. */
function Prompt({ message: { content, status } }: { message: ConversationMessage }) {
  const hasFailed = status === "failed";
  if (!content.trim() && !hasFailed) return undefined;
  return (
    <div className={styles.prompt}>
      {content}
      {hasFailed && content.trim() !== "" && <Failed />}
    </div>
  );
}

// The message changes with each piece of the answer, the time once in a second.
const RunDuration = memo(RunDurationBadge);

/** What the run has shown. */
function Answer({ message }: { message: ConversationMessage }) {
  const { status, items = [], runId, createdAt } = message;
  const { t } = useTranslation("common");
  const isEmpty = items.length === 0;
  const failure = items.findLast(isFailureOutputItem);
  return (
    <OutputColumn>
      <ViewBoundary fallback={<NotShown />}>
        <OutputItemsContent items={items} />
      </ViewBoundary>
      {(status === "running" || status === "queued") && (
        <p className={styles.working}>
          <Ring />
          {t("runStatus.running")}
          {runId && status === "running" && <RunDuration running startedAt={createdAt} />}
        </p>
      )}
      {status === "success" && isEmpty && <p className={styles.note}>{t("noOutput")}</p>}
      {status === "failed" &&
        (isEmpty ? (
          <Failure reason={t("messageErrorEmpty")} />
        ) : (
          <Failed status={failure?.metadata?.status} isTold={failure !== undefined} />
        ))}
    </OutputColumn>
  );
}

/** The box that says why tells it already to whoever sees it. */
function Failed({ status, isTold }: { status?: unknown; isTold?: boolean }) {
  return (
    <p className={styles.failed} data-unseen={isTold || undefined}>
      {formatRunStatusLabel(readRawString(status) ?? "failed")}
    </p>
  );
}
