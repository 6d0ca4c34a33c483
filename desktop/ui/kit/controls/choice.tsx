/*
 * Draws checkboxes and radio buttons inside their own label, so that a click on the text chooses
 * too; both kinds share one component and differ in the `type` they hand it.
 */
import type { ComponentProps, ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./choice.module.css";

interface ChoiceProps extends Omit<ComponentProps<"input">, "type"> {
  /** Below the label, which is the children. */
  note?: ReactNode;
}

export function Checkbox(props: ChoiceProps) {
  return <Choice type="checkbox" {...props} />;
}

export function Radio(props: ChoiceProps) {
  return <Choice type="radio" {...props} />;
}

/**
 * The class goes to the label, the other props to the input. Without children the note isn't shown
 * either.
 */
function Choice({ note, children, className, ...props }: ChoiceProps & { type: string }) {
  return (
    <label className={joinClassNames(styles.choice, className)}>
      <input {...props} />
      {children !== undefined && (
        <span>
          {children}
          {note && <small>{note}</small>}
        </span>
      )}
    </label>
  );
}
