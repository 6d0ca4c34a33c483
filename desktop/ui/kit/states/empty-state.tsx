import { RotateCw, TriangleAlert } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../controls/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./empty-state.module.css";
import { Ring } from "../ring/index.ts";

interface EmptyStateProps extends Omit<ComponentProps<"div">, "title"> {
  icon: ReactNode;
  title: ReactNode;
  description?: ReactNode;
  /** What to do about it. */
  actions?: ReactNode;
  /** Small and at the left, where something else speaks, as the sheet beside a list does. */
  isNote?: boolean;
}

/** A list or sheet that has nothing to show, or can't. */
export function EmptyState(props: EmptyStateProps) {
  const { icon, title, description, actions, isNote, ...attributes } = props;
  return (
    <div
      role="status"
      aria-live="polite"
      data-slot="desktop-empty-state"
      {...attributes}
      className={joinClassNames(isNote ? styles.note : styles.state, props.className)}
    >
      <span data-slot="desktop-empty-state-media" className={styles.media} aria-hidden>
        {icon}
      </span>
      <strong data-slot="desktop-empty-state-title" className={styles.title}>
        {title}
      </strong>
      {description && (
        <p data-slot="desktop-empty-state-description" className={styles.description}>
          {description}
        </p>
      )}
      {actions && (
        <div data-slot="desktop-empty-state-actions" className={styles.actions}>
          {actions}
        </div>
      )}
    </div>
  );
}

/** One that has nothing to show yet. */
export function LoadingState(props: Omit<EmptyStateProps, "icon">) {
  return <EmptyState icon={<Ring />} aria-busy {...props} />;
}

interface FailedStateProps extends Omit<EmptyStateProps, "icon" | "actions"> {
  onRetry: () => void;
}

/** One that could not be loaded. */
export function FailedState({ onRetry, ...props }: FailedStateProps) {
  const { t } = useTranslation("common");
  return (
    <EmptyState
      role="alert"
      icon={<TriangleAlert />}
      actions={
        <Button size={props.isNote ? "sm" : "md"} onClick={onRetry}>
          <RotateCw />
          {t("retry")}
        </Button>
      }
      {...props}
    />
  );
}

/** The first time that a list is loaded, its rows are guessed. */
export function Skeleton({ rows = 3 }: { rows?: number }) {
  return (
    <div className={styles.skeleton} aria-hidden>
      {Array.from({ length: rows }, (_, place) => (
        <div key={place}>
          <i />
          <i />
        </div>
      ))}
    </div>
  );
}
