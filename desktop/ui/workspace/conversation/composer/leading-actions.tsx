/*
 * Sets the attachment button and the parameter options side by side, both fed by the one
 * MessageInput that the composer holds.
 */
import type { RefObject } from "react";
import { ParamsInputOptions } from "../../input/index.ts";
import { AttachmentButton } from "./attachment-button.tsx";
import type { MessageInput } from "./use-message-input.ts";

interface LeadingActionsProps {
  conversationId: string;
  input: MessageInput;
  boxRef: RefObject<HTMLTextAreaElement | null>;
  advancedToggleRef: RefObject<HTMLButtonElement | null>;
}

/** What is set beside the message: its files, and the choices that go along. */
export function LeadingActions(props: LeadingActionsProps) {
  const { conversationId, input, boxRef, advancedToggleRef } = props;
  // Not set where a project takes arguments of its own instead of a message; there is no
  // attachment button then.
  const { accepted } = input;
  return (
    <>
      {accepted && (accepted.images || accepted.files) && (
        <AttachmentButton conversationId={conversationId} accepted={accepted} boxRef={boxRef} />
      )}
      <ParamsInputOptions input={input} advancedToggleRef={advancedToggleRef} />
    </>
  );
}
