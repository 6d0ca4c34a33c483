import type { ReactNode } from "react";
import { Button, type ButtonProps } from "../../kit/controls/index.ts";
import type { ProjectActionState } from "../../store/index.ts";
import styles from "./top-bar.module.css";
import { useIsWorkspaceBusy, useRunningAction } from "./workspace-access.ts";

interface ActionButtonProps extends Pick<ButtonProps, "variant" | "title" | "onClick"> {
  icon: ReactNode;
  text: string;
  /** Stands there while the action runs, which the button then shows. */
  running?: { action: ProjectActionState["action"]; text: string };
  /** Unless told otherwise, it is while anything else goes on. */
  disabled?: boolean;
  /** Keeps its words longest. */
  isMain?: boolean;
}

/** In a narrow window only its icon is shown. */
export function ActionButton({
  icon,
  text,
  running,
  isMain,
  variant = "ghost",
  disabled,
  ...props
}: ActionButtonProps) {
  const isBusy = useIsWorkspaceBusy();
  const action = useRunningAction();
  const isRunning = running !== undefined && running.action === action;
  const label = isRunning ? running.text : text;
  return (
    <Button
      {...props}
      variant={variant}
      aria-label={label}
      disabled={disabled ?? isBusy}
      isBusy={isRunning}
      className={isMain ? styles.mainAction : styles.action}
    >
      {icon}
      <span>{label}</span>
    </Button>
  );
}
