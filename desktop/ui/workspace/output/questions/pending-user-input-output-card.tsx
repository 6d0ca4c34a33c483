import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { ViewBoundary } from "../../../kit/late-view/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import type { LocalRunRecord, UserInputRequest } from "../../../model/runs/index.ts";
import { NotShown } from "../column/index.ts";
import styles from "./questions.module.css";
import { UserInputRequestPanel } from "./user-input-request-panel.tsx";

/** How a question is answered. A refused answer tells why, and a run that can't be ended fails. */
export interface UserInputActions {
  onSubmitUserInput(
    runId: string,
    request: UserInputRequest,
    values: Record<string, unknown>,
  ): Promise<{ errCode: number; errMessage: string }>;
  onCancelUserInput(runId: string, request: UserInputRequest): Promise<void>;
}

interface PendingUserInputOutputCardProps extends UserInputActions {
  run: Pick<LocalRunRecord, "runId" | "status" | "pendingUserInput" | "conversationId">;
  submitLabel?: string;
}

/** The question that a run waits with. */
export function PendingUserInputOutputCard({ run, ...props }: PendingUserInputOutputCardProps) {
  const { runId, status, pendingUserInput: request, conversationId } = run;
  if (status !== "waiting_for_input" || !request) return undefined;
  // What is under way, and why it failed, belongs to one question.
  return (
    <Card
      key={`${runId} ${request.requestId}`}
      runId={runId}
      request={request}
      conversationId={conversationId}
      {...props}
    />
  );
}

interface CardProps extends UserInputActions {
  runId: string;
  request: UserInputRequest;
  conversationId?: string;
  submitLabel?: string;
}

function Card(props: CardProps) {
  const { runId, request, onSubmitUserInput, onCancelUserInput } = props;
  const { t } = useTranslation();
  const [loadingAction, setLoadingAction] = useState<"submit" | "cancel">();
  const [error, setError] = useState("");
  const card = useRef<HTMLDivElement>(null);

  // The user goes on where the run waits for them, unless they are writing somewhere else. An approval
  // has no field: its button must not be pressed by a key that was meant for something else.
  useEffect(() => {
    if (document.activeElement?.matches("input, textarea, select")) return;
    const field = card.current?.querySelector<HTMLElement>("input, textarea, select");
    (field ?? card.current?.querySelector("form"))?.focus();
  }, []);

  /** A failure leaves the question open, and what was written into it. */
  async function act(action: "submit" | "cancel", send: () => Promise<unknown>): Promise<void> {
    setLoadingAction(action);
    setError("");
    const fallback = action === "submit" ? t("submitUserInputFailed") : t("cancelRunFailed");
    try {
      await send();
    } catch (failure) {
      setError(translateOrvantaError(failure, fallback));
    }
    setLoadingAction(undefined);
  }

  async function submit(values: Record<string, unknown>): Promise<void> {
    const { errCode, errMessage } = await onSubmitUserInput(runId, request, values);
    if (errCode !== 0) throw new Error(errMessage);
  }

  const cancel = () => void act("cancel", () => onCancelUserInput(runId, request));
  const withoutQuestion = (
    <div className={styles.question}>
      <NotShown label={t("userInput")} />
      {error && <Alert message={error} />}
      <div className={styles.actions}>
        <Button isBusy={loadingAction !== undefined} onClick={cancel}>
          {t("endRun")}
        </Button>
      </div>
    </div>
  );
  return (
    <div ref={card} className={styles.card}>
      <ViewBoundary fallback={withoutQuestion}>
        <UserInputRequestPanel
          request={request}
          conversationId={props.conversationId}
          loading={loadingAction !== undefined}
          loadingAction={loadingAction}
          error={error}
          submitLabel={props.submitLabel ?? t("continueRun")}
          onSubmit={(values) => void act("submit", () => submit(values))}
          onCancel={cancel}
        />
      </ViewBoundary>
    </div>
  );
}
