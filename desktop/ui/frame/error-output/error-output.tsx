import { readOrvantaI18nDescriptor, translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { Alert } from "../../kit/states/index.ts";
import { dismissError, useDesktopStore } from "../../store/index.ts";
import styles from "./error-output.module.css";

/** Asks the user to sign in. */
const UNAUTHORIZED = 401;

/** What the last action could not do. It stands below every screen until the user has read it. */
export function ErrorOutput({ onOpenLogin }: { onOpenLogin: () => void }) {
  const { t } = useTranslation("desktop");
  const output = useDesktopStore((state) => state.output);
  if (output.type !== "error") return undefined;
  const { errCode, errMessage, data } = output;
  const isSignInMissing = errCode === UNAUTHORIZED;
  return (
    <div className={styles.place}>
      <Alert
        tone={isSignInMissing ? "info" : "danger"}
        message={translateOrvantaI18nDescriptor(readOrvantaI18nDescriptor(data), errMessage)}
        onClose={dismissError}
      >
        {isSignInMissing && (
          <Button size="sm" onClick={onOpenLogin}>
            {t("login")}
          </Button>
        )}
      </Alert>
    </div>
  );
}
