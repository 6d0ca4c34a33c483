/*
 * Renders the form that sends a conversation its next message. The typed text and the edited
 * parameters are local state; on each render they are merged with the defaults into one argument
 * list, which goes to the parameter resolver as well as to the run. What the resolver answers
 * comes back as edits, and its states feed the check for issues. A message leaves only after the
 * resolver has settled and the check has passed, and the fields are cleared only once the run was
 * accepted.
 */
import { ArrowUp, Square } from "lucide-react";
import type { WorkflowProjectStructure } from "orvanta";
import { useState, type FormEvent } from "react";
import { useTranslation } from "react-i18next";
import {
  hasRoomForQueuedInput,
  type ConversationSession,
} from "../../model/conversations/index.ts";
import {
  applyResolvedParamValuePatches,
  clearConversationComposerFormValues,
  createDefaultFormValues,
  findMessageParam,
  formValuesToArgs,
  shouldResolveParamsOnInput,
  type ParamFormValues,
} from "../../model/params/index.ts";
import {
  ParamsForm,
  ResolverStatus,
  useParamIssues,
  useParamResolver,
} from "../input/params-form/index.ts";
import {
  cancelConversationRun,
  resolveParams,
  runConversation,
  uploadWorkflowFiles,
  useDesktopStore,
} from "../../store/index.ts";
import { Button, submitOnEnter } from "../../kit/controls/index.ts";
import { ComposerCard, ComposerFields, ComposerText } from "../../kit/sheets/index.ts";
import styles from "./conversation-view.module.css";

interface ComposerProps {
  structure: WorkflowProjectStructure;
  session?: ConversationSession;
}

/** Takes the next message, with the project's other parameters beside it. */
export function Composer({ structure, session }: ComposerProps) {
  const { params = [], paramResolver, conversation } = structure;
  const { t } = useTranslation("common");
  const [text, setText] = useState("");
  const [edits, setEdits] = useState<ParamFormValues>({});
  // Edits are spread last, so they win over the defaults. A parameter without an edit follows its
  // default when the structure changes.
  const values = { ...createDefaultFormValues(params), ...edits };
  const message = text.trim();
  const messageParam = findMessageParam(params);
  // Compared by identity. Without a message parameter nothing is equal to undefined, so all
  // parameters stay in the form.
  const others = params.filter((param) => param !== messageParam);
  // A project with a message parameter gets the text as that parameter's value. For any other, the
  // text "hi" is added at the end as "--message", "hi".
  const args = messageParam
    ? formValuesToArgs(params, { ...values, [messageParam.name]: message })
    : [...formValuesToArgs(params, values), "--message", message];
  const resolver = useParamResolver({
    args,
    draftText: text,
    inputMode: "form",
    onResolveParams: paramResolver?.enabled ? resolveParams : undefined,
    onApplyResult: (result) =>
      setEdits(applyResolvedParamValuePatches(params, values, result.params).values),
  });
  const { issues, check } = useParamIssues(others, values, resolver.states);

  const isRunning = session?.activeRequestId !== undefined;
  // While something is asked, the question alone has the solid button.
  const isAsked = useDesktopStore((state) =>
    state.localRunRecords[state.selectedWorkflow]?.some(
      ({ runId, status }) =>
        status === "waiting_for_input" && runId === session?.messages.at(-1)?.runId,
    ),
  );
  // Counts only while a run is active. Before there is a session there is no queue that could be
  // full.
  const canWait =
    conversation?.inputQueue?.enabled === true && (!session || hasRoomForQueuedInput(session));
  const canSend = message !== "" && resolver.isSettled && (!isRunning || canWait);

  function send(event: FormEvent): void {
    event.preventDefault();
    // The order matters: the check is made only for what could be sent, and the run is started
    // last. If it is refused, the return keeps the text and the edits for another try.
    if (!canSend || !check() || !runConversation(args, message)) return;
    setText("");
    setEdits((current) => clearConversationComposerFormValues(params, current));
  }

  // During a run the cancel button stands here until something can be sent. With the queue enabled
  // and room in it, typing "hi" turns it into the send button, and emptying the field brings it
  // back.
  return (
    <ComposerCard
      className={styles.composer}
      aria-label={t("conversationInput")}
      onSubmit={send}
      footer={
        session && isRunning && !canSend ? (
          <Button title={t("cancelActiveRun")} onClick={() => void cancelConversationRun(session)}>
            <Square />
            {t("conversationCancel")}
          </Button>
        ) : (
          <Button type="submit" variant={isAsked ? "soft" : "primary"} disabled={!canSend}>
            <ArrowUp />
            {t("send")}
          </Button>
        )
      }
    >
      <ComposerFields>
        {others.length > 0 && (
          <ParamsForm
            params={others}
            values={values}
            issues={issues}
            states={resolver.states}
            onChange={(name, value) => {
              // This tells the resolver which parameter changed; the new value reaches it through
              // the arguments of the next render.
              resolver.notifyParamChange(name);
              setEdits((current) => ({ ...current, [name]: value }));
            }}
            onUploadFiles={uploadWorkflowFiles}
          />
        )}
        <ResolverStatus resolver={resolver} />
      </ComposerFields>
      <ComposerText
        aria-label={t("message")}
        placeholder={t("message")}
        value={text}
        onChange={(event) => {
          if (shouldResolveParamsOnInput(params)) resolver.notifyInputChange();
          setText(event.target.value);
        }}
        onKeyDown={submitOnEnter}
      />
    </ComposerCard>
  );
}
