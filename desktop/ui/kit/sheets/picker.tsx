import { ChevronsUpDown } from "lucide-react";
import { useId, useRef, useState, type ComponentProps, type ReactNode } from "react";
import { Button } from "../controls/index.ts";
import { Popover } from "../overlays/index.ts";
import { Ring } from "../states/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./picker.module.css";

interface SheetPickerProps extends Omit<ComponentProps<"div">, "title" | "children"> {
  icon: ReactNode;
  /** What the sheet shows. */
  title: string;
  /** Of the button; else its title says it. */
  label?: string;
  /** Of the list that it opens. */
  listLabel: string;
  count?: number;
  isLoading?: boolean;
  disabled?: boolean;
  /** Beside it, at the end of the bar. */
  actions?: ReactNode;
  /** The list. */
  children(close: () => void): ReactNode;
}

/**
 * The list where there is no room for it beside the sheet: it opens from the sheet's title. Stands in
 * `leading` of the `PanelHeader`, within a view whose container is called "view".
 */
export function SheetPicker(props: SheetPickerProps) {
  const { icon, title, label, listLabel, count, isLoading, disabled, ...rest } = props;
  const { actions, children, className, ...attributes } = rest;
  const anchor = useRef<HTMLButtonElement>(null);
  const countId = useId();
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <div {...attributes} className={joinClassNames(styles.picker, className)}>
      <Button
        ref={anchor}
        variant="ghost"
        title={title}
        aria-label={label ?? title}
        aria-describedby={count === undefined ? undefined : countId}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        disabled={disabled}
        onClick={() => setIsOpen(!isOpen)}
      >
        {icon}
        <strong>{title}</strong>
        {count !== undefined && <small id={countId}>{count}</small>}
        {isLoading ? <Ring /> : <ChevronsUpDown />}
      </Button>
      {actions}
      {isOpen && !disabled && (
        <Popover
          anchorRef={anchor}
          ariaLabel={listLabel}
          className={styles.popover}
          onClose={close}
        >
          {children(close)}
        </Popover>
      )}
    </div>
  );
}
