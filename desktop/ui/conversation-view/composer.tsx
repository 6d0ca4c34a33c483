import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { SendHorizontal, Square } from "lucide-react";
import { useState, type FormEvent, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import type { ConversationSession } from "../conversations/index.ts";
import { createDefaultFormValues, findMessageParam, formValuesToArgs } from "../params/index.ts";
import { ParamsForm } from "../params-form/index.ts";
import { cancelConversationRun, runConversation, uploadWorkflowFiles } from "../store/index.ts";
import { Button } from "../widgets/index.ts";
import styles from "./conversation-view.module.css";

interface ComposerProps {
  params: WorkflowParamDefinition[];
  session?: ConversationSession;
}

/** Takes the next message, with the project's other parameters beside it. */
export function Composer({ params, session }: ComposerProps) {
  const { t } = useTranslation("common");
  const [text, setText] = useState("");
  const [values, setValues] = useState(() => createDefaultFormValues(params));
  const messageParam = findMessageParam(params);
  const others = params.filter((param) => param !== messageParam);
  const isRunning = session?.activeRequestId !== undefined;

  function send(event?: FormEvent): void {
    event?.preventDefault();
    const message = text.trim();
    if (message === "" || isRunning) return;
    const args = messageParam
      ? formValuesToArgs(params, { ...values, [messageParam.name]: message })
      : [...formValuesToArgs(params, values), "--message", message];
    setText("");
    void runConversation(args, message);
  }

  function sendOnEnter(event: KeyboardEvent): void {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send();
  }

  return (
    <form className={styles.composer} aria-label={t("conversationInput")} onSubmit={send}>
      {others.length > 0 && (
        <details>
          <summary className={styles.note}>{t("advancedOptions")}</summary>
          <ParamsForm
            params={others}
            values={values}
            onChange={(name, value) => setValues({ ...values, [name]: value })}
            onUploadFiles={uploadWorkflowFiles}
          />
        </details>
      )}
      <div className={styles.message}>
        <textarea
          aria-label={t("message")}
          placeholder={t("message")}
          rows={2}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={sendOnEnter}
        />
        {session && isRunning ? (
          <Button title={t("cancelActiveRun")} onClick={() => void cancelConversationRun(session)}>
            <Square aria-hidden />
            {t("conversationCancel")}
          </Button>
        ) : (
          <Button type="submit" variant="primary" disabled={text.trim() === ""}>
            <SendHorizontal aria-hidden />
            {t("send")}
          </Button>
        )}
      </div>
    </form>
  );
}
