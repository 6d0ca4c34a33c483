import type { ReactNode } from "react";
import styles from "./dialog.module.css";

export interface DialogProps {
  title: string;
  actions: ReactNode;
  children: ReactNode;
  onClose(): void;
  onSubmit(): void;
}

/** A key that is still held down must not confirm what has just been asked, so no button has the focus. */
function open(dialog: HTMLDialogElement | null): void {
  dialog?.showModal();
  (dialog?.querySelector<HTMLElement>("input, textarea, select") ?? dialog)?.focus();
}

/** Stands in front of the page until it is closed; the page shows it for as long as it renders it. */
export function Dialog({ title, actions, children, onClose, onSubmit }: DialogProps) {
  return (
    <dialog className={styles.dialog} aria-label={title} tabIndex={-1} ref={open} onClose={onClose}>
      <form
        className={styles.form}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          onSubmit();
        }}
      >
        <h2 className={styles.title}>{title}</h2>
        <div className={styles.content}>{children}</div>
        <div className={styles.actions}>{actions}</div>
      </form>
    </dialog>
  );
}
