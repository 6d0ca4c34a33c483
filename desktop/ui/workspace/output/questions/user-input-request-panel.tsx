import {
  MessageCircle,
  MessageCircleQuestionMark,
  ShieldAlert,
  ShieldCheck,
  X,
} from "lucide-react";
import { useId, useState, type FormEvent, type MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import {
  changeParamFormValue,
  createQuestionFormValues,
  parseSubmittedValues,
} from "../../../model/params/index.ts";
import type { UserInputRequest } from "../../../model/runs/index.ts";
import {
  addParamClipboardImage,
  changeQuestionDraft,
  forgetQuestionDraft,
  openAttachment,
  resolveAttachmentPreview,
  selectQuestionOwner,
  uploadParamFiles,
  useDesktopStore,
} from "../../../store/index.ts";
import { ParamsForm, useParamIssues } from "../../input/params-form/index.ts";
import styles from "./questions.module.css";
import {
  readQuestionDescription,
  readQuestionTitle,
  readToolApprovalDetails,
} from "./tool-approval.ts";
import { ToolApprovalDecision } from "./tool-approval-decision.tsx";

/** A press so soon was meant for what stood there before. */
const APPROVAL_DELAY_MS = 500;

interface UserInputRequestPanelProps {
  request: UserInputRequest;
  /** The conversation that chosen files belong to. */
  conversationId?: string;
  /** Something is under way; nothing can be done meanwhile. */
  loading?: boolean;
  loadingAction?: "submit" | "cancel";
  error?: string;
  /** Of an ordinary question; whether a tool may be called is always answered in the same words. */
  submitLabel?: string;
  /** Answers whether the run has taken them. */
  onSubmit(values: Record<string, unknown>): Promise<boolean>;
  /** Without it, the run can't be ended here. */
  onCancel?(): void;
}

/** Asks the user for values, or whether a tool may be called. */
export function UserInputRequestPanel(props: UserInputRequestPanelProps) {
  const { requestId, createdAt, params, defaultValues } = props.request;
  const owner = useDesktopStore(selectQuestionOwner);
  // The same question comes as another record whenever its run is read again: what was written stays.
  // Another run may use the same id.
  const id = JSON.stringify([owner, requestId, createdAt, params, defaultValues]);
  return <Question key={id} id={id} {...props} />;
}

function Question(props: UserInputRequestPanelProps & { id: string }) {
  const {
    id,
    request,
    conversationId,
    loading = false,
    loadingAction,
    error,
    submitLabel,
    onSubmit,
    onCancel,
  } = props;
  const { t } = useTranslation();
  // It stays while the user looks at something else.
  const written = useDesktopStore((state) => state.questionDrafts[id]);
  const initial = createQuestionFormValues(request);
  const values = { ...initial, ...written };
  const approval = readToolApprovalDetails(request);
  const description = readQuestionDescription(request);
  // Quick options have their place in a composer, and there is none here.
  const params = request.params.map((param) =>
    param.panel === "quick" ? { ...param, panel: undefined } : param,
  );
  const { issues, check, isAwaitingFiles } = useParamIssues(params, values, { onReady: submit });
  const formId = useId();
  const [askedAt] = useState(() => performance.now());

  function ignoreEarlyPress(event: MouseEvent): void {
    const isByPointer = event.detail > 0;
    if (!approval || !isByPointer || event.timeStamp - askedAt > APPROVAL_DELAY_MS) return;
    event.preventDefault();
    event.stopPropagation();
  }

  async function submit(event?: FormEvent): Promise<void> {
    event?.preventDefault();
    if (loading || (!approval && !check())) return;
    const answer = parseSubmittedValues(params, values);
    const isTaken = await onSubmit(approval ? { ...answer, approved: true } : answer);
    if (isTaken) forgetQuestionDraft(id);
  }

  const texts = approval
    ? {
        label: t("pendingToolApproval"),
        submit: t("approveAndContinue"),
        submitting: t("approving"),
        cancel: t("rejectAndEnd"),
        cancelling: t("rejecting"),
      }
    : {
        label: t("pendingUserInput"),
        submit: submitLabel ?? t("submit"),
        submitting: t("submitting"),
        cancel: t("endRun"),
        cancelling: t("ending"),
      };
  const isCancelling = loading && loadingAction === "cancel";
  const isSubmitting = (loading && !isCancelling) || isAwaitingFiles;
  const SubmitIcon = approval ? ShieldCheck : MessageCircle;
  return (
    <form
      id={formId}
      className={styles.question}
      // What is asked, and why, belongs to its name: whoever comes to the first field hears it.
      aria-label={texts.label}
      aria-labelledby={`${formId} ${formId}-title ${formId}-description`}
      tabIndex={-1}
      noValidate
      onSubmit={submit}
    >
      <h3 id={`${formId}-title`}>
        {approval ? <ShieldAlert /> : <MessageCircleQuestionMark />}
        {readQuestionTitle(request) || t("userInput")}
      </h3>
      {approval ? (
        <ToolApprovalDecision
          details={approval}
          description={description}
          descriptionId={`${formId}-description`}
        />
      ) : (
        <>
          {description && (
            <p id={`${formId}-description`} className={styles.note}>
              {description}
            </p>
          )}
          <ParamsForm
            params={params}
            values={values}
            issues={issues}
            disabled={loading}
            onChange={(name, change) =>
              changeQuestionDraft(id, (current) =>
                changeParamFormValue({ ...initial, ...current }, name, change),
              )
            }
            onFileUpload={(param) => uploadParamFiles(param, { conversationId })}
            onAddClipboardImage={(param) => addParamClipboardImage(param, { conversationId })}
            onOpenAttachment={openAttachment}
            onResolveAttachmentPreview={resolveAttachmentPreview}
          />
        </>
      )}
      {error && <Alert message={error} />}
      <div className={styles.actions} onClickCapture={ignoreEarlyPress}>
        <Button type="submit" variant="primary" disabled={loading} isBusy={isSubmitting}>
          {!isSubmitting && <SubmitIcon />}
          {isSubmitting ? texts.submitting : texts.submit}
        </Button>
        {onCancel && (
          <Button disabled={loading} isBusy={isCancelling} onClick={onCancel}>
            {!isCancelling && <X />}
            {isCancelling ? texts.cancelling : texts.cancel}
          </Button>
        )}
        {approval && <p className={styles.note}>{t("toolApprovalScope")}</p>}
      </div>
    </form>
  );
}
