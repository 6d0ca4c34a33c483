import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import type { useAutoFollowScroll } from "../../../kit/scroll/index.ts";
import { Alert, LoadingState } from "../../../kit/states/index.ts";
import type { ConversationMessage } from "../../../model/conversations/index.ts";
import { useSignedInUser, type ConversationPlace } from "../../../store/index.ts";
import type { EarlierPages } from "../earlier-pages.ts";
import { useProjectIdentity } from "../identity/index.ts";
import { useConversation } from "../use-conversation.ts";
import { ConversationBubble } from "./conversation-bubble.tsx";
import { EarlierMessages } from "./earlier-messages.tsx";
import { isFocusedRunMessage } from "./focused-run.ts";
import styles from "./transcript.module.css";
import { useMessagePaging } from "./use-message-paging.ts";

interface TranscriptProps {
  place: ConversationPlace;
  conversationId: string;
  follower: ReturnType<typeof useAutoFollowScroll>;
  showTokenUsage: boolean;
  /** Whether the answers lead to the diagram and the logs of their runs. */
  canInspectRuns: boolean;
  /** Stands above a conversation in which nothing has been said. */
  emptyStateHeader?: ReactNode;
  /** Messages that the page does not hold yet. */
  earlierMessages?: EarlierPages;
  /** A run whose messages are brought into view. */
  focusedRunId?: string;
  /** Behind the last message: what the run asks. */
  children: ReactNode;
}

const NO_MESSAGES: ConversationMessage[] = [];

/** What has been said in a conversation. It follows what comes, until the user goes back. */
export function Transcript(props: TranscriptProps) {
  const { place, conversationId, follower, showTokenUsage, emptyStateHeader } = props;
  const { focusedRunId, children } = props;
  const { t } = useTranslation("common");
  const messages =
    useConversation(place, conversationId, (session) => session?.messages) ?? NO_MESSAGES;
  const project = useProjectIdentity(place);
  const viewer = useSignedInUser();
  const paging = useMessagePaging({
    messages,
    earlier: props.earlierMessages,
    focusedRunId,
    follower,
  });
  const { pane, drawn, remote } = paging;

  function renderAbsence(): ReactNode {
    if (remote.isLoading) return <LoadingState title={t("loadingMessages")} />;
    if (remote.error) return undefined;
    return (
      <>
        {emptyStateHeader}
        <h3 className={styles.welcome}>
          {t("welcomeWorkflowPrompt", { name: project.projectName || t("currentWorkflow") })}
        </h3>
      </>
    );
  }

  return (
    <div
      ref={pane}
      className={styles.pane}
      onScroll={() => {
        follower.handleScroll();
        paging.showEarlierAtTop();
      }}
    >
      <div className={styles.messages} role="log" aria-label={t("conversationMessages")}>
        {remote.error && <Alert message={remote.error} />}
        {paging.hasEarlier && <EarlierMessages paging={paging} total={messages.length} />}
        {drawn.map((message) => (
          <ConversationBubble
            key={message.id}
            message={message}
            project={project}
            viewer={viewer}
            showTokenUsage={showTokenUsage}
            canInspectRuns={props.canInspectRuns}
            isFocused={focusedRunId !== undefined && isFocusedRunMessage(message, focusedRunId)}
          />
        ))}
        {messages.length === 0 && renderAbsence()}
        {children}
      </div>
    </div>
  );
}
