import { ArrowUp, X } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { cancelConversationRun, type ConversationPlace } from "../../../store/index.ts";
import { useConversation, usePendingQuestion } from "../use-conversation.ts";

interface SendOrCancelProps {
  place: ConversationPlace;
  conversationId: string;
  isRunning: boolean;
  /** Whether there is something that could wait for its turn. */
  hasInput: boolean;
  canSend: boolean;
  /** It goes as soon as its files are there. */
  isSending: boolean;
  onSend(): void;
}

/** While a run answers, it can be stopped, or what it asks declined; a message that may wait can still be sent. */
export function SendOrCancel(props: SendOrCancelProps) {
  const { place, conversationId, isRunning, hasInput, canSend, isSending, onSend } = props;
  const { t } = useTranslation("common");
  const [isCancelling, setIsCancelling] = useState(false);
  const hasQuestion = usePendingQuestion(place, conversationId) !== undefined;
  const requestId = useConversation(place, conversationId, (session) => session?.activeRequestId);

  async function cancel(): Promise<void> {
    setIsCancelling(true);
    await cancelConversationRun(conversationId, place);
    setIsCancelling(false);
  }

  // Another button each, also for the next answer: a key that is still held must not stop what it has just sent, nor
  // a double click two answers.
  if (isRunning && !hasInput) {
    return (
      <Button
        key={`cancel-${requestId}`}
        title={t("cancelActiveRun")}
        disabled={requestId === undefined}
        isBusy={isCancelling}
        onClick={() => void cancel()}
      >
        {!isCancelling && <X />}
        {t("conversationCancel")}
      </Button>
    );
  }
  return (
    <Button
      key="send"
      // While something is asked, the question alone has the solid button.
      variant={hasQuestion ? "soft" : "primary"}
      title={t("send")}
      disabled={!canSend}
      isBusy={isSending}
      onClick={onSend}
    >
      {!isSending && <ArrowUp />}
      {t("send")}
    </Button>
  );
}
