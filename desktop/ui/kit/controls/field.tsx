import { createContext, use, useId, type ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./field.module.css";

interface FieldAttributes {
  id?: string;
  "aria-labelledby"?: string;
  "aria-describedby"?: string;
  "aria-invalid"?: boolean;
  "aria-required"?: boolean;
}

const NO_FIELD: FieldAttributes = {};
const FieldContext = createContext(NO_FIELD);

/** What ties a control to the field that it stands in. The controls of the kit take it by themselves. */
export function useFieldAttributes(): FieldAttributes {
  return use(FieldContext);
}

/** Around what a field opens in front of the page: the controls in there have names of their own. */
export function BesideField({ children }: { children: ReactNode }) {
  return <FieldContext value={NO_FIELD}>{children}</FieldContext>;
}

interface FieldProps {
  /** Of the control. What stands around it has the same, with an ending of its own. */
  id?: string;
  label: ReactNode;
  /** The tooltip of the label. */
  title?: string;
  note?: ReactNode;
  /** What is wrong with the value. */
  issue?: ReactNode;
  isRequired?: boolean;
  /** Of several controls, none of which a click on the label means. */
  isGroup?: boolean;
  className?: string;
  /** One control. */
  children: ReactNode;
}

/** A control with its name and what there is to say about it. */
export function Field(props: FieldProps) {
  const { label, title, note, issue, isRequired, isGroup, className, children } = props;
  const ownId = useId();
  const id = props.id ?? ownId;
  const details = [note && `${id}-note`, issue && `${id}-issue`].filter(Boolean).join(" ");
  return (
    <div
      data-invalid={issue ? true : undefined}
      className={joinClassNames(styles.field, className)}
    >
      <label
        id={`${id}-label`}
        className={styles.label}
        title={title}
        htmlFor={isGroup ? undefined : id}
      >
        {label}
        {isRequired && <span aria-hidden> *</span>}
      </label>
      <FieldContext
        value={{
          id,
          "aria-labelledby": `${id}-label`,
          "aria-describedby": details || undefined,
          "aria-invalid": issue ? true : undefined,
          "aria-required": isRequired,
        }}
      >
        {children}
      </FieldContext>
      {note && (
        <small id={`${id}-note`} className={styles.note}>
          {note}
        </small>
      )}
      {issue && (
        <small id={`${id}-issue`} className={styles.issue} role="alert">
          {issue}
        </small>
      )}
    </div>
  );
}
