import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useRef, useState } from "react";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import styles from "./run-output.module.css";
import type { UserInputRequest } from "./tool-approval.ts";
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

interface PendingUserInputProps extends UserInputActions {
  run: LocalRunRecord;
  request: UserInputRequest;
}

/** The open question of a run. It goes with the question. */
export function PendingUserInput(props: PendingUserInputProps) {
  const { run, request, onSubmitUserInput, onCancelUserInput } = props;
  const [loadingAction, setLoadingAction] = useState<"submit" | "cancel">();
  const [error, setError] = useState("");
  const panel = useRef<HTMLDivElement>(null);

  // The user goes on where the run waits for them, unless they are writing somewhere else. An approval
  // has no field: its button must not be pressed by a key that was meant for something else.
  useEffect(() => {
    if (document.activeElement?.matches("input, textarea, select")) return;
    const field = panel.current?.querySelector<HTMLElement>("input, textarea, select");
    (field ?? panel.current)?.focus();
  }, []);

  async function act(action: "submit" | "cancel", answer: () => Promise<string>): Promise<void> {
    setLoadingAction(action);
    setError("");
    setError(await answer().catch((failure: unknown) => translateOrvantaError(failure)));
    setLoadingAction(undefined);
  }

  return (
    <div ref={panel} className={styles.ask} tabIndex={-1}>
      <UserInputRequestPanel
        request={request}
        loadingAction={loadingAction}
        error={error}
        onSubmit={(values) =>
          void act("submit", async () => {
            return (await onSubmitUserInput(run.runId, request, values)).errMessage;
          })
        }
        onCancel={() =>
          void act("cancel", async () => {
            await onCancelUserInput(run.runId, request);
            return "";
          })
        }
      />
    </div>
  );
}
