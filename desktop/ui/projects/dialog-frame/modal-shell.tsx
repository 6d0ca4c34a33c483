import type { ReactNode } from "react";
import type { ElementRef } from "../../kit/focus/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";
import { Alert } from "../../kit/states/index.ts";
import type { Tone } from "../../kit/theme/index.ts";
import styles from "./modal-shell.module.css";

interface ModalShellProps {
  title: string;
  description?: string;
  icon: ReactNode;
  /** Of the icon. */
  tone?: Tone;
  /** While it works, nothing closes it. */
  isBusy?: boolean;
  /** Unless it waits for the server: `onClose` ends the wait then. */
  canLeave?: boolean;
  onClose(): void;
  /** Takes the focus when the dialog opens, in place of its first control. */
  initialFocusRef?: ElementRef;
  /** Makes the dialog a form, whose main button is of the type "submit". */
  onSubmit?(): void;
  /** The buttons, where the content has none of its own. */
  footer?: ReactNode;
  children: ReactNode;
  /** A CSS length. */
  width?: string;
}

/** The frame of a dialog about a project. It is open for as long as it is mounted. */
export function ModalShell(props: ModalShellProps) {
  const { title, description, icon, tone, isBusy, canLeave, onClose, onSubmit } = props;
  return (
    <Dialog isBusy={isBusy} canLeave={canLeave} onOpenChange={onClose}>
      <DialogContent
        width={props.width ?? "520px"}
        initialFocusRef={props.initialFocusRef}
        onSubmit={onSubmit}
      >
        <DialogHeader icon={icon} data-tone={tone}>
          <DialogTitle>{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        <DialogBody>{props.children}</DialogBody>
        {props.footer && <DialogFooter>{props.footer}</DialogFooter>}
      </DialogContent>
    </Dialog>
  );
}

interface InfoBlockProps {
  label: string;
  value: string;
  /** For ids and paths. */
  mono?: boolean;
}

/** One row of the `Facts` that a dialog tells of its project. */
export function InfoBlock({ label, value, mono = false }: InfoBlockProps) {
  return (
    <>
      <dt>{label}</dt>
      <dd className={mono ? styles.mono : undefined}>{value}</dd>
    </>
  );
}

/** What went wrong; nothing without a message. */
export function ErrorText({ message }: { message: string | undefined }) {
  return message ? <Alert message={message} /> : undefined;
}
