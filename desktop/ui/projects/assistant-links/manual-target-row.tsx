/*
 * Draws one tickable target as a checkbox whose content is the icon, the name with its id, and an
 * optional warning badge. It holds no state: `checked` comes from the parent, and a press is
 * reported back to it.
 */
import type { ReactNode } from "react";
import { Checkbox } from "../../kit/controls/index.ts";
import { Badge } from "../../kit/states/index.ts";
import { ProjectIdentity } from "../project-card/index.ts";
import styles from "./links-dialog.module.css";

interface ManualTargetRowProps {
  checked: boolean;
  disabled: boolean;
  icon: ReactNode;
  name: string;
  targetId: string;
  /**
   * Adds the badge when it isn't empty. It doesn't block ticking; `disabled` alone does that.
   */
  unavailableLabel?: string;
  /**
   * Gets the state that the box is to have, not the one it had.
   */
  onCheckedChange(checked: boolean): void;
}

/** A press anywhere on it ticks it. */
export function ManualTargetRow(props: ManualTargetRowProps) {
  const { name, targetId, unavailableLabel, onCheckedChange } = props;
  return (
    <Checkbox
      className={styles.choice}
      aria-label={name}
      checked={props.checked}
      disabled={props.disabled}
      onChange={({ target }) => onCheckedChange(target.checked)}
    >
      <span className={styles.row}>
        {props.icon}
        <ProjectIdentity name={name} projectId={targetId} />
        {unavailableLabel && <Badge variant="warning">{unavailableLabel}</Badge>}
      </span>
    </Checkbox>
  );
}
