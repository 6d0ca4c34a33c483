/*
 * Renders the form with which a waiting run asks the user something. `isToolApproval` splits it in
 * two: an approval shows the tool call and its arguments, while another question shows fields for
 * its parameters. The values typed in live here until the form is sent, and `onSubmit` or
 * `onCancel` then hands the decision to the caller. The caller reports back through
 * `loadingAction` and `error`.
 */
import { isRecord, readFilledString } from "@orvanta/shared/json";
import {
  MessageCircle,
  MessageCircleQuestionMark,
  ShieldAlert,
  ShieldCheck,
  X,
} from "lucide-react";
import { useState, type FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { createQuestionFormValues, parseSubmittedValues } from "../../model/params/index.ts";
import { ParamsForm, useParamIssues } from "../input/params-form/index.ts";
import { Button } from "../../kit/controls/index.ts";
import { Facts, Well } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";
import styles from "./run-output.module.css";
import {
  isToolApproval,
  readCallReason,
  readToolLabel,
  type UserInputRequest,
} from "./tool-approval.ts";

interface UserInputRequestPanelProps {
  request: UserInputRequest;
  /** What is under way; nothing can be done meanwhile. */
  loadingAction?: "submit" | "cancel";
  error?: string;
  onSubmit(values: Record<string, unknown>): void;
  onCancel(): void;
}

/** Asks the user for values, or whether a tool may be called. */
export function UserInputRequestPanel(props: UserInputRequestPanelProps) {
  const { request, loadingAction, error, onSubmit, onCancel } = props;
  const { t } = useTranslation("common");
  // The starting values are made once, when the panel is mounted. A different request passed to
  // the same panel would keep the old values, so each question needs a panel of its own, for
  // example by its key.
  const [values, setValues] = useState(() => createQuestionFormValues(request));
  const { title, params } = request;
  const { issues, check } = useParamIssues(params, values);
  const isApproval = isToolApproval(request);
  const isBusy = loadingAction !== undefined;
  const description = isApproval
    ? (readCallReason(request) ?? t("toolApprovalDescription"))
    : request.description;

  function submit(event: FormEvent): void {
    // Without this the browser would send the form itself and load a page anew.
    event.preventDefault();
    // The form has `noValidate`, so `check` is what holds back values that don't fit. An approval
    // shows no fields that the user could correct, so it is not checked. Nothing is sent while
    // another action is under way.
    if (isBusy || (!isApproval && !check())) return;
    const answer = parseSubmittedValues(params, values);
    // `approved` comes last, so a parameter of the same name can't replace it. A rejection sends
    // no values: it goes through `onCancel`, like the ending of any other question.
    onSubmit(isApproval ? { ...answer, approved: true } : answer);
  }

  // The same two buttons serve both kinds of request, and only their words differ.
  const labels = isApproval
    ? { submit: t("approveAndContinue"), cancel: t("rejectAndEnd") }
    : { submit: t("continueRun"), cancel: t("endRun") };
  return (
    <form
      className={styles.question}
      aria-label={isApproval ? t("pendingToolApproval") : t("pendingUserInput")}
      noValidate
      onSubmit={submit}
    >
      <h3>
        {isApproval ? <ShieldAlert /> : <MessageCircleQuestionMark />}
        {isApproval
          ? `${t("pendingToolApproval")}: ${readToolLabel(request)}`
          : title || t("userInput")}
      </h3>
      {description && <p className={styles.note}>{description}</p>}
      {isApproval ? (
        <ToolCall request={request} />
      ) : (
        <ParamsForm
          params={params}
          values={values}
          issues={issues}
          disabled={isBusy}
          onChange={(name, value) => setValues((current) => ({ ...current, [name]: value }))}
        />
      )}
      {error && <Alert message={error} />}
      <div className={styles.actions}>
        <Button
          type="submit"
          variant="primary"
          disabled={isBusy}
          isBusy={loadingAction === "submit"}
        >
          {isApproval ? <ShieldCheck /> : <MessageCircle />}
          {loadingAction === "submit" ? t("submitting") : labels.submit}
        </Button>
        <Button disabled={isBusy} isBusy={loadingAction === "cancel"} onClick={onCancel}>
          <X />
          {loadingAction === "cancel" ? t("ending") : labels.cancel}
        </Button>
      </div>
    </form>
  );
}

/**
 * Shows which tool is to be called and with what. Without metadata the name falls back to that of
 * the node, and the arguments to a text saying that there are none.
 */
function ToolCall({ request: { metadata = {}, nodeName } }: { request: UserInputRequest }) {
  const { t } = useTranslation("common");
  const { toolName, toolArguments } = metadata;
  // Records and arrays are printed as indented JSON, other values as they are: `{ city: "Rome" }`
  // spans three lines, and the string "Rome" stays without quotes. `??` keeps 0, false and an
  // empty string as real arguments.
  const isPlain = !isRecord(toolArguments) && !Array.isArray(toolArguments);
  const text = isPlain
    ? String(toolArguments ?? t("noArgumentsProvided"))
    : JSON.stringify(toolArguments, null, 2);
  return (
    <Facts>
      <dt>{t("tool")}</dt>
      <dd>
        <code>{readFilledString(toolName) ?? nodeName}</code>
      </dd>
      <dt>{t("callArguments")}</dt>
      <dd>
        <Well className={styles.arguments}>{text}</Well>
      </dd>
    </Facts>
  );
}
