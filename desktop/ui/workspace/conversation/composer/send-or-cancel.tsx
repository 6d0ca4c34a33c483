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
  const canCancel = useConversation(
    place,
    conversationId,
    (session) => session?.activeRequestId !== undefined,
  );

  async function cancel(): Promise<void> {
    setIsCancelling(true);
    await cancelConversationRun(conversationId, place);
    setIsCancelling(false);
  }

  // Another button each: a key that is still held must not stop what it has just sent.
  if (isRunning && !hasInput) {
    return (
      <Button
        key="cancel"
        title={t("cancelActiveRun")}
        disabled={!canCancel}
        isBusy={isCancelling}
        // The second half of a double click would stop the answer to a message that has waited.
        onClick={({ detail }) => void (detail < 2 && cancel())}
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
