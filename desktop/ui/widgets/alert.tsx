import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "./button.tsx";
import styles from "./alert.module.css";

/** Tells of a failure. Without `onClose` it stays as long as what it speaks of. */
export function Alert({ message, onClose }: { message: string; onClose?: () => void }) {
  const { t } = useTranslation("common");
  return (
    <div className={styles.alert} role="alert">
      <p className={styles.message}>{message}</p>
      {onClose && (
        <Button variant="quiet" aria-label={t("close")} title={t("close")} onClick={onClose}>
          <X aria-hidden />
        </Button>
      )}
    </div>
  );
}
