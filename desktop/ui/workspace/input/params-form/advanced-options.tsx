/*
 * Offers the less used fields of a form in two shapes, unfolded in place or in a popover beside a
 * button. Neither keeps its own open state: a toggle or a close button only reports through
 * onOpenChange, and the caller answers with a new isOpen. The fields are mounted only while open,
 * so what is entered in them has to be kept outside.
 */
import { ChevronDown, ChevronRight, SlidersHorizontal, X } from "lucide-react";
import { useRef, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";
import type { ElementRef } from "../../../kit/focus/index.ts";
import { Popover } from "../../../kit/overlays/index.ts";
import { placeAdvancedOptions } from "./place-advanced-options.ts";
import styles from "./params-form.module.css";

interface AdvancedOptionsProps {
  /**
   * Shown on the toggle as it is given. The fields are not counted here, so the caller has to keep
   * the number in step with them.
   */
  count: number;
  isOpen: boolean;
  /** For a caller that opens and closes them itself. */
  hideToggle?: boolean;
  onOpenChange(isOpen: boolean): void;
  /** The fields. */
  children: ReactNode;
}

/** The parameters that few need, behind a line of the form. */
export function InlineAdvancedOptions(props: AdvancedOptionsProps) {
  const { count, isOpen, hideToggle, onOpenChange, children } = props;
  const { t } = useTranslation("common");
  return (
    <div className={styles.advanced}>
      {!hideToggle && (
        <Button variant="ghost" aria-expanded={isOpen} onClick={() => onOpenChange(!isOpen)}>
          {isOpen ? <ChevronDown /> : <ChevronRight />}
          {t("advancedOptions")}
          <small>{count}</small>
        </Button>
      )}
      {isOpen && <div className={styles.form}>{children}</div>}
    </div>
  );
}

interface AdvancedOptionsPopoverProps extends AdvancedOptionsProps {
  /** The caller's own button, where there is one. */
  anchorRef?: ElementRef;
}

/** The same beside a button, where the form has no room for them. */
export function AdvancedOptionsPopover(props: AdvancedOptionsPopoverProps) {
  // With hideToggle the popover still opens by isOpen, only the button is left to the caller.
  const { count, isOpen, onOpenChange, hideToggle, children } = props;
  const { t } = useTranslation("common");
  // Stays empty when the toggle is hidden. Such a caller has to pass anchorRef, or the popover has
  // nothing to be placed beside.
  const toggle = useRef<HTMLButtonElement>(null);
  // Takes the focus when the popover opens, so the keyboard starts inside it.
  const closeButton = useRef<HTMLButtonElement>(null);
  const close = () => onOpenChange(false);
  return (
    <>
      {!hideToggle && (
        <Button
          ref={toggle}
          className={styles.toggle}
          aria-label={t("advancedOptions")}
          title={t("advancedOptions")}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          onClick={() => onOpenChange(!isOpen)}
        >
          <SlidersHorizontal />
          {count}
        </Button>
      )}
      {isOpen && (
        <Popover
          anchorRef={props.anchorRef ?? toggle}
          ariaLabel={t("advancedOptions")}
          place={placeAdvancedOptions}
          initialFocusRef={closeButton}
          className={styles.popover}
          onClose={close}
        >
          <header className={styles.header}>
            <h3>{t("advancedOptions")}</h3>
            <DesktopIconButton ref={closeButton} title={t("closeAdvancedOptions")} onClick={close}>
              <X />
            </DesktopIconButton>
          </header>
          <div className={styles.form}>{children}</div>
        </Popover>
      )}
    </>
  );
}
