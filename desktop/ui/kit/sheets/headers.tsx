import type { ComponentProps, ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import { windowTitlebar } from "../window-drag/index.ts";
import styles from "./headers.module.css";

/** The bar of a page that lies on the desk, by which the window is moved: a heading and what stands beside it. */
export function PageHeader(props: ComponentProps<"header">) {
  return (
    <header
      {...windowTitlebar}
      {...props}
      className={joinClassNames(styles.page, props.className)}
    />
  );
}

interface PanelHeaderProps {
  /** Before everything else. */
  leading?: ReactNode;
  icon?: ReactNode;
  /** The grey word before the title, where two headings would stack. */
  eyebrow?: ReactNode;
  title?: string;
  /** Told whole, or not at all where there is no room. */
  description?: string;
  /** Which keys help in what lies below. Told like a description, while the focus is there. */
  keyHint?: string;
  /** What else stands beside the title. */
  detail?: ReactNode;
  actions?: ReactNode;
  /** Names the title, which can have the focus then, and with "-description" behind it the description. */
  headingId?: string;
  className?: string;
}

/** The one bar of a sheet. */
export function PanelHeader(props: PanelHeaderProps) {
  const { icon, eyebrow, title, description, keyHint, headingId } = props;
  return (
    <header data-slot="rwi-section-header" className={joinClassNames(styles.bar, props.className)}>
      <div className={styles.main}>
        {props.leading}
        {icon}
        {eyebrow && <span className={styles.eyebrow}>{eyebrow}</span>}
        {title && (
          <h2
            id={headingId}
            tabIndex={headingId ? -1 : undefined}
            className={styles.title}
            title={title}
          >
            {title}
          </h2>
        )}
        {props.detail}
        {keyHint && (
          <p className={joinClassNames(styles.description, styles.keyHint)}>
            <span>{keyHint}</span>
          </p>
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
      </div>
      {props.actions && <div className={styles.actions}>{props.actions}</div>}
    </header>
  );
}

interface PanelSectionProps extends Omit<ComponentProps<"section">, "title"> {
  title?: ReactNode;
  /** The bar above says the same already: only screen readers are told again. */
  isTitleRepeated?: boolean;
  description?: ReactNode;
  actions?: ReactNode;
}

/** A part of what a sheet or page shows, with a heading of its own. */
export function PanelSection(props: PanelSectionProps) {
  const { title, isTitleRepeated, description, actions, children, ...attributes } = props;
  return (
    <section
      data-slot="desktop-panel-section"
      {...attributes}
      className={joinClassNames(styles.section, attributes.className)}
    >
      {(title || actions) && (
        <header className={styles.sectionHead}>
          <div className={styles.sectionText}>
            <h3 data-unseen={isTitleRepeated || undefined}>{title}</h3>
            {description && <p>{description}</p>}
          </div>
          {actions && <div className={styles.sectionActions}>{actions}</div>}
        </header>
      )}
      {children}
    </section>
  );
}
