/*
 * Shows the card for the question that a conversation's active run waits on, and hands the answer
 * or the cancellation to the store. Once the run no longer waits for input, the lookup gives
 * undefined and the card goes.
 */
import { useTranslation } from "react-i18next";
import type { ElementRef } from "../../../kit/focus/index.ts";
import {
  cancelPendingUserInputRun,
  submitUserInput,
  type ConversationPlace,
} from "../../../store/index.ts";
import { PendingUserInputOutputCard } from "../../output/index.ts";
import { usePendingQuestion } from "../use-conversation.ts";
import styles from "./transcript.module.css";

interface PendingQuestionProps {
  place: ConversationPlace;
  conversationId: string;
  /** Where no message can be sent until it is answered. */
  idleBoxRef?: ElementRef;
}

/** What the conversation's own run asks, answered where it was asked. */
export function PendingQuestion({ place, conversationId, idleBoxRef }: PendingQuestionProps) {
  const { t } = useTranslation("common");
  const { workflowId, source } = place;
  const run = usePendingQuestion(place, conversationId);
  if (!run) return undefined;
  // Answer and cancellation carry the same workflow and source with which the run was looked up,
  // so both name the place it was found in.
  const options = { workflowId, projectSource: source };
  return (
    <div className={styles.question}>
      <PendingUserInputOutputCard
        run={run}
        submitLabel={t("continueRunning")}
        idleFieldRef={idleBoxRef}
        onSubmitUserInput={(runId, request, values) =>
          submitUserInput(runId, request, values, options)
        }
        onCancelUserInput={(runId, request) => cancelPendingUserInputRun(runId, request, options)}
      />
    </div>
  );
}
