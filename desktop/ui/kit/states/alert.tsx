import { CircleCheck, CircleX, Info, TriangleAlert, X } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../controls/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./alert.module.css";

const ICONS = { danger: CircleX, warning: TriangleAlert, success: CircleCheck, info: Info };

interface AlertProps {
  tone?: keyof typeof ICONS;
  /** Whether it is told at once, as a failure is, or when there is a pause. */
  role?: "alert" | "status";
  title?: ReactNode;
  message?: ReactNode;
  /** Without it the message stays as long as what it speaks of. */
  onClose?: () => void;
  className?: string;
  /** What can be done about it. */
  children?: ReactNode;
}

/** Tells of a failure, or of something else that the user must know. */
export function Alert(props: AlertProps) {
  const { tone = "danger", title, message, onClose, className, children } = props;
  const { role = tone === "danger" ? "alert" : "status" } = props;
  const { t } = useTranslation("common");
  const Icon = ICONS[tone];
  return (
    <div role={role} data-tone={tone} className={joinClassNames(styles.alert, className)}>
      <Icon />
      <div className={styles.text}>
        {title && <strong>{title}</strong>}
        {message}
      </div>
      {children}
      {onClose && (
        <DesktopIconButton size="sm" title={t("close")} onClick={onClose}>
          <X />
        </DesktopIconButton>
      )}
    </div>
  );
}
