import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { focusWithoutScrolling, readFocused, type ElementRef } from "../../../kit/focus/index.ts";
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
  /** From a field that can't be sent meanwhile, and is empty, the question borrows the focus. */
  idleFieldRef?: ElementRef;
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
  idleFieldRef?: ElementRef;
}

function Card(props: CardProps) {
  const { runId, request, idleFieldRef, onSubmitUserInput, onCancelUserInput } = props;
  const { t } = useTranslation();
  const [loadingAction, setLoadingAction] = useState<"submit" | "cancel">();
  const [error, setError] = useState("");
  const card = useRef<HTMLDivElement>(null);

  const takeFocus = useEffectEvent((place: Element) => {
    const focused = document.activeElement;
    const isIdle = focused === idleFieldRef?.current && focused?.matches(":placeholder-shown");
    // The arrows that walk from view to view would change the answer.
    const isBusy = !isIdle && focused?.matches("input, textarea, select, iframe, [data-walked] *");
    const isSelecting = document.getSelection()?.isCollapsed === false;
    if (!isBusy && !isSelecting) focusWithoutScrolling(place);
  });
  // The user goes on where the run waits for them, once they see it, unless they are busy somewhere else. An approval
  // has no field: its button must not be pressed by a key that was meant for something else.
  useEffect(() => {
    const place =
      card.current?.querySelector("input, textarea, select") ?? card.current?.querySelector("form");
    if (!place) return undefined;
    const observer = new IntersectionObserver((changes) => {
      if (!changes.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      takeFocus(place);
    });
    observer.observe(place);
    return () => observer.disconnect();
  }, []);
  const giveFocusBack = useEffectEvent((element: Element) => {
    if (element.contains(readFocused())) focusWithoutScrolling(idleFieldRef?.current);
  });
  useLayoutEffect(() => {
    const element = card.current!;
    return () => giveFocusBack(element);
  }, []);

  /** A failure leaves the question open, and what was written into it. Answers whether there was none. */
  async function act(action: "submit" | "cancel", send: () => Promise<unknown>): Promise<boolean> {
    setLoadingAction(action);
    setError("");
    const fallback = action === "submit" ? t("submitUserInputFailed") : t("cancelRunFailed");
    try {
      await send();
      return true;
    } catch (failure) {
      setError(translateOrvantaError(failure, fallback));
      return false;
    } finally {
      setLoadingAction(undefined);
    }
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
          onSubmit={(values) => act("submit", () => submit(values))}
          onCancel={cancel}
        />
      </ViewBoundary>
    </div>
  );
}
