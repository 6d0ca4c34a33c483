import { X } from "lucide-react";
import {
  createContext,
  use,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  type ComponentProps,
  type ReactNode,
} from "react";
import { useTranslation } from "react-i18next";
import { BesideField } from "../controls/index.ts";
import { useFocusAfterWork, useModalFocus, type ElementRef } from "../focus/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./dialog.module.css";

/** How the user asked to close it. */
type DialogCloseReason = "escape" | "outside" | "button";

interface DialogContextValue {
  id: string;
  isBusy: boolean;
  canClose: boolean;
  askToClose(reason: DialogCloseReason): void;
}

const DialogContext = createContext<DialogContextValue | null>(null);

/** Tells screen readers what happens elsewhere: while a dialog is open, they hear nothing that stands outside of it. */
export const DialogNews = createContext<ReactNode>(undefined);

interface DialogProps {
  open?: boolean;
  /** Asks the caller to close it; it stays as it is until they do. */
  onOpenChange(open: false, reason: DialogCloseReason): void;
  /** While it works, nothing closes it. */
  isBusy?: boolean;
  /** Unless it waits for others: whoever is asked to close it then ends the wait. */
  canLeave?: boolean;
  children: ReactNode;
}

/** Stands in front of the page until it is answered. */
export function Dialog(props: DialogProps) {
  const { open = true, onOpenChange, isBusy = false, canLeave = false, children } = props;
  const id = useId();
  if (!open) return undefined;
  const canClose = !isBusy || canLeave;
  const askToClose = (reason: DialogCloseReason) => {
    if (canClose) onOpenChange(false, reason);
  };
  return (
    <DialogContext value={{ id, isBusy, canClose, askToClose }}>
      <BesideField>{children}</BesideField>
    </DialogContext>
  );
}

interface DialogContentProps extends Omit<ComponentProps<"dialog">, "onSubmit" | "ref"> {
  /** A CSS length; the window's width is the limit. */
  width?: string;
  showCloseButton?: boolean;
  /** What the close button says it does. */
  closeLabel?: string;
  initialFocusRef?: ElementRef;
  /** Takes the focus when the dialog closes, in place of what had it before. */
  returnFocusRef?: ElementRef;
  /** Makes the content a form. */
  onSubmit?(): void;
}

export function DialogContent(props: DialogContentProps) {
  const { t } = useTranslation("desktop");
  const {
    width,
    showCloseButton = true,
    closeLabel = t("dialogClose"),
    initialFocusRef,
    returnFocusRef,
    onSubmit,
    children,
    ...attributes
  } = props;
  const dialog = useRef<HTMLDialogElement>(null);
  const { id, isBusy, canClose, askToClose } = use(DialogContext)!;

  // Only within the dialog, where there may be room for little more than its title.
  const showFirstField = useEffectEvent(() =>
    initialFocusRef?.current?.scrollIntoView({ block: "nearest" }),
  );
  // Before the focus is moved: what stands behind an open dialog can't take it.
  useLayoutEffect(() => {
    const element = dialog.current!;
    element.showModal();
    showFirstField();
    return () => element.close();
  }, []);
  useModalFocus({
    containerRef: dialog,
    initialFocusRef,
    returnFocusRef,
    onClose: () => askToClose("escape"),
    onPressOutside: () => askToClose("outside"),
  });

  useFocusAfterWork(isBusy);

  return (
    <dialog
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-description`}
      aria-modal
      aria-busy={isBusy || undefined}
      tabIndex={-1}
      closedby="none"
      {...attributes}
      ref={dialog}
      className={joinClassNames(styles.dialog, attributes.className)}
      style={{ width, ...attributes.style }}
    >
      {onSubmit ? (
        <form
          className={styles.form}
          noValidate
          onSubmit={(event) => {
            event.preventDefault();
            event.stopPropagation();
            onSubmit();
          }}
        >
          {children}
        </form>
      ) : (
        children
      )}
      {showCloseButton && canClose && (
        <button
          type="button"
          className={styles.close}
          aria-label={closeLabel}
          title={closeLabel}
          onClick={() => askToClose("button")}
        >
          <X />
        </button>
      )}
      {use(DialogNews)}
    </dialog>
  );
}

/** A `div`, as is the footer: `header` and `footer` would be landmarks of the page. */
interface DialogHeaderProps extends ComponentProps<"div"> {
  icon?: ReactNode;
  actions?: ReactNode;
}

export function DialogHeader({ icon, actions, children, ...props }: DialogHeaderProps) {
  return (
    <div {...props} className={joinClassNames(styles.header, props.className)}>
      {icon && <span className={styles.icon}>{icon}</span>}
      <div className={styles.headerText}>{children}</div>
      {actions}
    </div>
  );
}

export function DialogTitle(props: ComponentProps<"h2">) {
  const { id } = use(DialogContext)!;
  return (
    <h2 id={`${id}-title`} {...props} className={joinClassNames(styles.title, props.className)} />
  );
}

export function DialogDescription(props: ComponentProps<"p">) {
  const { id } = use(DialogContext)!;
  return (
    <p
      id={`${id}-description`}
      {...props}
      className={joinClassNames(styles.description, props.className)}
    />
  );
}

/** Takes the height that is left, and scrolls. */
export function DialogBody(props: ComponentProps<"div">) {
  return <div data-scroller {...props} className={joinClassNames(styles.body, props.className)} />;
}

export function DialogFooter(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.footer, props.className)} />;
}
