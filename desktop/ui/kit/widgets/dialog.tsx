import { useId, type ReactNode } from "react";
import styles from "./dialog.module.css";

export interface DialogProps {
  title: string;
  description?: string;
  actions: ReactNode;
  children?: ReactNode;
  onClose(): void;
  onSubmit(): void;
}

/**
 * A key that is still held down must not confirm what has just been asked, so no button has the focus.
 * Closing gives it back to where it was.
 */
function open(dialog: HTMLDialogElement): () => void {
  dialog.showModal();
  (dialog.querySelector<HTMLElement>("input, textarea, select") ?? dialog).focus();
  return () => dialog.close();
}

/** Stands in front of the page until it is closed; the page shows it for as long as it renders it. */
export function Dialog(props: DialogProps) {
  const { title, description, actions, children, onClose, onSubmit } = props;
  const id = useId();
  return (
    <dialog
      className={styles.dialog}
      aria-labelledby={`${id}-title`}
      aria-describedby={description && `${id}-description`}
      tabIndex={-1}
      ref={open}
      // A press beside it closes a mere question, and nothing that the user has written.
      closedby={children ? undefined : "any"}
      // React's strict mode opens it twice, and the first closing is told late.
      onClose={(event) => event.currentTarget.open || onClose()}
    >
      <form
        className={styles.form}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          onSubmit();
        }}
      >
        <h2 id={`${id}-title`} className={styles.title}>
          {title}
        </h2>
        <div className={styles.content}>
          {description && <p id={`${id}-description`}>{description}</p>}
          {children}
        </div>
        <div className={styles.actions}>{actions}</div>
      </form>
    </dialog>
  );
}
