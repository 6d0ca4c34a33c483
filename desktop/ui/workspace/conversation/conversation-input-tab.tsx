import type { WorkflowProjectStructure } from "orvanta";
import { useRef, type ReactNode, type RefObject } from "react";
import { useShallow } from "zustand/react/shallow";
import { useAutoFollowScroll } from "../../kit/scroll/index.ts";
import { isConversationInputQueueEnabledForStructure } from "../../model/conversations/index.ts";
import { isTokenUsageStructureDisplayEnabled } from "../../model/projects/index.ts";
import {
  readOpenPlace,
  setConversationToolPermissionPolicy,
  useDesktopStore,
  type ConversationPlace,
} from "../../store/index.ts";
import { DiagnosticToggle } from "../diagnostics/index.ts";
import { ToolPermissionPanel } from "../input/index.ts";
import { RunShell, StructureNotice, type HistorySidebar } from "../run-shell/index.ts";
import { Composer } from "./composer/index.ts";
import styles from "./conversation-input-tab.module.css";
import type { EarlierPages } from "./earlier-pages.ts";
import { useConversationHistory } from "./history/use-conversation-history.tsx";
import { PendingQuestion, Transcript } from "./transcript/index.ts";
import { useConversation, useCurrentConversation } from "./use-conversation.ts";

interface ConversationInputTabProps {
  /** Absent while it is read, and for a project that can't be run here. */
  structure?: WorkflowProjectStructure;
  sidebar: HistorySidebar;
  /** The conversations of the open project without it. Runs of another one can't be looked into. */
  place?: ConversationPlace;
  /** Of the field in which the message is written. */
  inputRef?: RefObject<HTMLTextAreaElement | null>;
  /** Stands above a conversation in which nothing has been said. */
  emptyStateHeader?: ReactNode;
  /** Shows one conversation alone, for somebody who comes to see it or one of its runs. */
  focus?: ConversationFocus;
  /** What the page does not hold yet, where conversations are kept elsewhere. */
  earlierConversations?: EarlierPages;
  earlierMessages?: EarlierPages;
}

interface ConversationFocus {
  conversationId?: string;
  runId?: string;
  backLabel?: string;
  onExit(): void;
}

/** The conversations with a project: their list, what was said, and the next message. */
export function ConversationInputTab(props: ConversationInputTabProps) {
  const { structure, sidebar, emptyStateHeader, focus } = props;
  const ownBox = useRef<HTMLTextAreaElement>(null);
  const { inputRef: box = ownBox } = props;
  const openPlace = useDesktopStore(useShallow(readOpenPlace));
  const { place = openPlace } = props;
  const isOpenProject = place === openPlace;
  const currentId = useCurrentConversation(place);
  const conversationId = focus?.conversationId ?? currentId;
  const { history, title, dialog } = useConversationHistory({
    place,
    conversationId,
    earlier: props.earlierConversations,
    back: focus && { label: focus.backLabel, onBack: focus.onExit },
  });
  const follower = useAutoFollowScroll();
  const canWait = isConversationInputQueueEnabledForStructure(structure && { structure });
  return (
    <RunShell
      kind="conversations"
      title={title}
      history={history}
      sidebar={sidebar}
      actions={
        <>
          {conversationId && (
            <ConversationTools
              place={place}
              conversationId={conversationId}
              structure={structure}
            />
          )}
          {isOpenProject && <DiagnosticToggle />}
        </>
      }
    >
      {conversationId && (
        <div className={styles.conversation}>
          <Transcript
            key={conversationId}
            place={place}
            conversationId={conversationId}
            follower={follower}
            emptyStateHeader={emptyStateHeader}
            earlierMessages={props.earlierMessages}
            focusedRunId={focus?.runId}
            showTokenUsage={isTokenUsageStructureDisplayEnabled(structure)}
            canInspectRuns={isOpenProject}
          >
            <PendingQuestion
              place={place}
              conversationId={conversationId}
              idleBoxRef={canWait ? undefined : box}
            />
          </Transcript>
          <div className={styles.dock}>
            {isOpenProject && <StructureNotice />}
            {structure && (
              <Composer
                key={conversationId}
                place={place}
                conversationId={conversationId}
                structure={structure}
                boxRef={box}
                onAnswerBegin={follower.resetAutoFollow}
              />
            )}
          </div>
        </div>
      )}
      {dialog}
    </RunShell>
  );
}

interface ConversationToolsProps {
  place: ConversationPlace;
  conversationId: string;
  structure?: WorkflowProjectStructure;
}

/** What the tools of the project may do in this conversation. */
function ConversationTools({ place, conversationId, structure }: ConversationToolsProps) {
  const policies = useConversation(
    place,
    conversationId,
    (session) => session?.toolPermissionPolicies,
  );
  const tools = structure?.tools;
  return (
    <ToolPermissionPanel
      tools={tools}
      policies={policies}
      onChange={(toolName, policy) =>
        setConversationToolPermissionPolicy(conversationId, toolName, policy, place, tools)
      }
    />
  );
}
