import type { ReactNode } from "react";
import styles from "./section-title.module.css";

interface SectionTitleProps {
  icon: ReactNode;
  title: string;
  /** At the end of the row. */
  action?: ReactNode;
}

/** Above a part of what a drawer tells. */
export function SectionTitle({ icon, title, action }: SectionTitleProps) {
  return (
    <header className={styles.title}>
      {icon}
      <h3>{title}</h3>
      {action}
    </header>
  );
}
