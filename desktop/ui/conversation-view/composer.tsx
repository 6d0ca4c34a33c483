/*
 * Renders the form that sends a conversation's next message. The message text lives apart from the
 * values of the other parameters; the two are joined into one list of arguments when the form is
 * submitted and passed to the store, which starts the run. The session's active request and
 * hasQueue decide whether the button sends or cancels.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { SendHorizontal, Square } from "lucide-react";
import { useState, type FormEvent } from "react";
import { useTranslation } from "react-i18next";
import type { ConversationSession } from "../conversations/index.ts";
import { createDefaultFormValues, findMessageParam, formValuesToArgs } from "../params/index.ts";
import { ParamsForm, useParamIssues } from "../params-form/index.ts";
import { cancelConversationRun, runConversation, uploadWorkflowFiles } from "../store/index.ts";
import { Button, submitOnEnter } from "../widgets/index.ts";
import styles from "./conversation-view.module.css";

interface ComposerProps {
  params: WorkflowParamDefinition[];
  session?: ConversationSession;
  /** Whether a message may wait while a run answers the one before. */
  hasQueue: boolean;
}

/** Takes the next message, with the project's other parameters beside it. */
export function Composer({ params, session, hasQueue }: ComposerProps) {
  const { t } = useTranslation("common");
  const [text, setText] = useState("");
  // The initializer runs on mount only, so params that change later don't reset what was entered
  // here.
  const [values, setValues] = useState(() => createDefaultFormValues(params));
  const messageParam = findMessageParam(params);
  const others = params.filter((param) => param !== messageParam);
  const { issues, check } = useParamIssues(others, values);
  const message = text.trim();
  const isRunning = session?.activeRequestId !== undefined;
  // During a run without a queue this is false whatever is typed. With a queue, an empty text
  // shows the cancel button, and typing "hi" turns it back into the send button.
  const canSend = message !== "" && (!isRunning || hasQueue);

  function send(event: FormEvent): void {
    event.preventDefault();
    // The default is prevented first, so a refused submit doesn't reload the page either.
    if (!canSend || !check()) return;
    // If a parameter takes the message, the trimmed text replaces its value under that name.
    // Otherwise the text follows the other arguments as a pair: "hi" adds "--message", "hi".
    const args = messageParam
      ? formValuesToArgs(params, { ...values, [messageParam.name]: message })
      : [...formValuesToArgs(params, values), "--message", message];
    // The text is emptied only when the run was accepted, so a refused message stays for another
    // try. The other values stay in both cases.
    if (runConversation(args, message)) setText("");
  }

  return (
    <form className={styles.composer} aria-label={t("conversationInput")} onSubmit={send}>
      <ParamsForm
        params={others}
        values={values}
        issues={issues}
        onChange={(name, value) => setValues((current) => ({ ...current, [name]: value }))}
        onUploadFiles={uploadWorkflowFiles}
      />
      <div className={styles.message}>
        <textarea
          aria-label={t("message")}
          placeholder={t("message")}
          rows={2}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={submitOnEnter}
        />
        {session && isRunning && !canSend ? (
          <Button title={t("cancelActiveRun")} onClick={() => void cancelConversationRun(session)}>
            <Square aria-hidden />
            {t("conversationCancel")}
          </Button>
        ) : (
          <Button type="submit" variant="primary" disabled={!canSend}>
            <SendHorizontal aria-hidden />
            {t("send")}
          </Button>
        )}
      </div>
    </form>
  );
}
