import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "./button.tsx";
import styles from "./alert.module.css";

interface AlertProps {
  message: string;
  /** Without it the message stays as long as what it speaks of. */
  onClose?: () => void;
  /** What can be done about it. */
  children?: ReactNode;
}

/** Tells of a failure. */
export function Alert({ message, onClose, children }: AlertProps) {
  const { t } = useTranslation("common");
  return (
    <div className={styles.alert} role="alert">
      <p className={styles.message}>{message}</p>
      {children}
      {onClose && (
        <Button variant="quiet" aria-label={t("close")} title={t("close")} onClick={onClose}>
          <X aria-hidden />
        </Button>
      )}
    </div>
  );
}
