import { useId, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { Ring } from "../../kit/states/index.ts";
import { coverWindow } from "./cover-window.ts";
import styles from "./opening-overlay.module.css";

/** A project or folder that is being opened. Until then, or until the user gives it up, nothing else can be done. */
export interface ProjectOpeningState {
  /** "local:" or "server:" and a project's id, or "folder:" and a folder's: marks the card. The assistant has its own. */
  key: string;
  title: string;
  detail: string;
}

interface ProjectOpeningOverlayProps {
  state: ProjectOpeningState;
  /** The same function at each drawing, as the next one. */
  onCancel: () => void;
  /** What takes the focus afterwards; nothing for what had it before. */
  resolveFocusAfterClose: () => HTMLElement | null;
}

/** Covers the window, open dialogs too, until the opening has ended. Cancel and Escape let go of it. */
export function ProjectOpeningOverlay(props: ProjectOpeningOverlayProps) {
  const { state, onCancel, resolveFocusAfterClose } = props;
  const { t } = useTranslation("desktop");
  const id = useId();
  const overlay = useRef<HTMLDialogElement>(null);
  const status = useRef<HTMLDivElement>(null);
  const cancelButton = useRef<HTMLButtonElement>(null);
  useLayoutEffect(
    () =>
      coverWindow({
        overlay: overlay.current!,
        status: status.current!,
        cancelButton: cancelButton.current!,
        onCancel,
        resolveFocusAfterClose,
      }),
    [onCancel, resolveFocusAfterClose],
  );
  return (
    <dialog
      ref={overlay}
      data-slot="project-opening-overlay"
      className={styles.overlay}
      closedby="none"
      aria-modal
      aria-busy
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-detail`}
    >
      <div
        ref={status}
        role="status"
        data-slot="project-opening-status"
        tabIndex={-1}
        className={styles.status}
      >
        <Ring />
        <h2 id={`${id}-title`}>{state.title}</h2>
        <p id={`${id}-detail`}>{state.detail}</p>
        <Button ref={cancelButton} size="sm" onClick={onCancel}>
          {t("cancel")}
        </Button>
      </div>
    </dialog>
  );
}
