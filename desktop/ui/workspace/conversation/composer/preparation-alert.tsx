/*
 * Turns a failure to prepare a conversation into an alert: the error is split into advice and the
 * failure's own words, and a button asks the caller to try again. It holds no state and stays for
 * as long as the caller renders it.
 */
import { RotateCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { Well } from "../../../kit/sheets/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import styles from "./composer.module.css";
import { formatConversationComposerResolveError } from "./resolve-advice.ts";

interface PreparationAlertProps {
  error: unknown;
  isRetrying: boolean;
  onRetry(): void;
}

/** The project's own code has failed to prepare the fields: nothing can be sent until it has succeeded. */
export function PreparationAlert({ error, isRetrying, onRetry }: PreparationAlertProps) {
  const { t } = useTranslation("common");
  // An error that fits no known pattern still gets general advice, and one without words gets a
  // general text as its details.
  const { details, guidance } = formatConversationComposerResolveError(error);
  return (
    <Alert
      className={styles.alert}
      title={t("cannotPrepareThisConversation")}
      message={
        <>
          {guidance}
          <Well>{details}</Well>
        </>
      }
    >
      <Button size="sm" title={t("retryPrepareConversation")} isBusy={isRetrying} onClick={onRetry}>
        {!isRetrying && <RotateCw />}
        {t(isRetrying ? "retrying" : "retry")}
      </Button>
    </Alert>
  );
}
