import { useId, useLayoutEffect, useRef } from "react";
import { Ring } from "../../kit/states/index.ts";
import { coverWindow } from "./cover-window.ts";
import styles from "./opening-overlay.module.css";

/** A project or folder that is being opened. While there is one, nothing else can be done. */
export interface ProjectOpeningState {
  /** "local:" or "server:" and a project's id, or "folder:" and a folder's: marks the card. The assistant has its own. */
  key: string;
  title: string;
  detail: string;
}

interface ProjectOpeningOverlayProps {
  state: ProjectOpeningState;
  /** What takes the focus afterwards; nothing for what had it before. The same function at each drawing. */
  resolveFocusAfterClose: () => HTMLElement | null;
}

/** Covers the window, open dialogs too, and can't be closed: it goes when the opening has ended. */
export function ProjectOpeningOverlay(props: ProjectOpeningOverlayProps) {
  const { state, resolveFocusAfterClose } = props;
  const id = useId();
  const overlay = useRef<HTMLDialogElement>(null);
  const status = useRef<HTMLDivElement>(null);
  useLayoutEffect(
    () =>
      coverWindow({
        overlay: overlay.current!,
        status: status.current!,
        resolveFocusAfterClose,
      }),
    [resolveFocusAfterClose],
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
      </div>
    </dialog>
  );
}
