import type { ComponentProps, ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./headers.module.css";

interface PanelHeaderProps {
  /** Before everything else. */
  leading?: ReactNode;
  icon?: ReactNode;
  /** The grey word before the title, where two headings would stack. */
  eyebrow?: ReactNode;
  title?: string;
  /** Told whole, or not at all where there is no room. */
  description?: string;
  /** What else stands beside the title. */
  detail?: ReactNode;
  actions?: ReactNode;
  /** Names the title, and with "-description" behind it the description. */
  headingId?: string;
  className?: string;
}

/** The one bar of a sheet. */
export function PanelHeader(props: PanelHeaderProps) {
  const { icon, eyebrow, title, description, headingId } = props;
  return (
    <header data-slot="rwi-section-header" className={joinClassNames(styles.bar, props.className)}>
      <div className={styles.main}>
        {props.leading}
        {icon}
        {eyebrow && <span className={styles.eyebrow}>{eyebrow}</span>}
        {title && (
          <h2 id={headingId} className={styles.title} title={title}>
            {title}
          </h2>
        )}
        {description && (
          <p
            id={headingId && `${headingId}-description`}
            className={styles.description}
            title={description}
          >
            <span>{description}</span>
          </p>
        )}
        {props.detail}
      </div>
      {props.actions && <div className={styles.actions}>{props.actions}</div>}
    </header>
  );
}

interface PanelSectionProps extends Omit<ComponentProps<"section">, "title"> {
  title?: ReactNode;
  actions?: ReactNode;
}

/** A part of what a sheet shows, with a heading of its own. */
export function PanelSection({ title, actions, children, ...props }: PanelSectionProps) {
  return (
    <section
      data-slot="desktop-panel-section"
      {...props}
      className={joinClassNames(styles.section, props.className)}
    >
      {(title || actions) && (
        <div className={styles.row}>
          <h3>{title}</h3>
          {actions}
        </div>
      )}
      {children}
    </section>
  );
}
