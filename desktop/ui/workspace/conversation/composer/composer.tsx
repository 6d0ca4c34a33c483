/*
 * Joins the draft of a conversation to the run that answers it. useMessageInput supplies the
 * message with its arguments, useConversation tells whether a run is under way, and canSend, drawn
 * from both, governs the button and send() alike. Enter, the button and a wish noted earlier all
 * end in send(), which checks, completes, runs and only then clears, so a message that fails on
 * the way stays in the draft.
 */
import type { WorkflowProjectStructure } from "orvanta";
import { useRef, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import {
  isConversationInputQueueEnabledForStructure,
  isConversationSessionRunning,
} from "../../../model/conversations/index.ts";
import { ComposerFields } from "../../../kit/sheets/index.ts";
import { runConversation, type ConversationPlace } from "../../../store/index.ts";
import { IssueList, useEarlySend, WorkspaceComposer } from "../../input/index.ts";
import { useConversation } from "../use-conversation.ts";
import { ComposerBody } from "./composer-body.tsx";
import { InputQueue } from "./input-queue.tsx";
import { LeadingActions } from "./leading-actions.tsx";
import { PreparationAlert } from "./preparation-alert.tsx";
import { SendOrCancel } from "./send-or-cancel.tsx";
import { useFocusBack } from "./use-focus-back.ts";
import { useMessageInput } from "./use-message-input.ts";

interface ComposerProps {
  place: ConversationPlace;
  conversationId: string;
  structure: WorkflowProjectStructure;
  /** Of the field in which the message is written. */
  boxRef: RefObject<HTMLTextAreaElement | null>;
  /** A message has been sent, and doesn't wait for its turn. */
  onAnswerBegin(): void;
}

/** Takes the next message of a conversation, above it those that wait for their turn. */
export function Composer(props: ComposerProps) {
  const { place, conversationId, structure, boxRef } = props;
  const { t } = useTranslation("common");
  const advancedToggle = useRef<HTMLButtonElement>(null);
  // send is a function declaration further down, so it is hoisted; the arrow puts off the call
  // until canSend and the other constants that it reads have been set.
  const input = useMessageInput(place, conversationId, structure, () => void send());
  const { accepted, draft, message, hasInput, composer, resolver, params, quickParams } = input;
  const isRunning = useConversation(
    place,
    conversationId,
    (session) => session !== undefined && isConversationSessionRunning(session),
  );
  const canWait = isConversationInputQueueEnabledForStructure({ structure });
  // During a run, text can be sent only where the structure has a queue; without a run, the queue
  // doesn't matter. A blank message without files, or an error in resolving the fields, rules it
  // out in both cases.
  const canSend = (!isRunning || canWait) && resolver.error === undefined && hasInput;
  const askForFocus = useFocusBack(boxRef);
  const { messageText } = message;
  const { sendWhenReady } = useEarlySend(messageText, resolver.loading, () => void send());

  async function send(): Promise<void> {
    // The button is disabled without canSend, but Enter comes here as well, so the conditions are
    // asked again.
    if (!canSend || draft.isSending) return;
    // The fields may still change, so the wish is only noted, and send() starts from the top once
    // they are resolved.
    if (resolver.loading) return sendWhenReady();
    if (!input.check()) return;
    // Undefined means that the message has to stay; the draft is then left as it is.
    const whole = await input.complete();
    if (!whole || !(await runConversation(whole, place, conversationId, { structure }))) return;
    // The value from the render in which sending began: a message sent during a run counts as one
    // that waits, even if that run has ended since.
    if (!isRunning) props.onAnswerBegin();
    // Gets what was sent, not the present draft, so that files added during the wait are kept.
    input.clear(whole);
    askForFocus();
  }

  return (
    <>
      {resolver.error !== undefined && (
        <PreparationAlert
          error={resolver.error}
          isRetrying={resolver.loading}
          onRetry={resolver.retry}
        />
      )}
      {canWait && (
        <InputQueue
          place={place}
          conversationId={conversationId}
          isWriting={hasInput}
          onEdit={askForFocus}
        />
      )}
      <WorkspaceComposer
        ariaLabel={t("conversationInput")}
        inputMode={input.inputMode}
        hasParams={!accepted && composer.hasParams}
        onModeChange={composer.handleModeChange}
        body={
          <>
            <ComposerBody
              conversationId={conversationId}
              input={input}
              boxRef={boxRef}
              advancedToggleRef={advancedToggle}
              onSubmit={() => void send()}
            />
            <ComposerFields>
              <IssueList params={input.isForm ? quickParams : params} issues={input.issues} />
            </ComposerFields>
          </>
        }
        rawArgs={input.args}
        footerLeadingAction={
          <LeadingActions
            conversationId={conversationId}
            input={input}
            boxRef={boxRef}
            advancedToggleRef={advancedToggle}
          />
        }
        footerAction={
          <SendOrCancel
            place={place}
            conversationId={conversationId}
            isRunning={isRunning}
            hasInput={canWait && hasInput}
            canSend={canSend}
            isSending={draft.isSending || input.isAwaitingFiles}
            onSend={() => void send()}
          />
        }
      />
    </>
  );
}
