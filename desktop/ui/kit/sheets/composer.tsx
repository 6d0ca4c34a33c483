import type { ComponentProps, ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./composer.module.css";

interface ComposerCardProps extends ComponentProps<"form"> {
  /** Fields, and then a `ComposerText` if there is one. */
  children: ReactNode;
  /** What is set beside the values, and last what sends them. */
  footer: ReactNode;
}

/** The card in which the user writes what comes next. */
export function ComposerCard({ children, footer, ...props }: ComposerCardProps) {
  return (
    <form noValidate {...props} className={joinClassNames(styles.composer, props.className)}>
      {children}
      <footer className={styles.footer}>{footer}</footer>
    </form>
  );
}

export function ComposerFields(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.fields, props.className)} />;
}

/** Grows with its text. */
export function ComposerText(props: ComponentProps<"textarea">) {
  return <textarea rows={1} {...props} className={joinClassNames(styles.text, props.className)} />;
}
