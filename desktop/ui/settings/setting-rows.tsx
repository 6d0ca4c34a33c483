import type { ComponentProps, ReactNode } from "react";
import { joinClassNames } from "../kit/theme/index.ts";
import styles from "./setting-rows.module.css";

/** What belongs together on the page of the settings. */
export function SettingCard(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.card, props.className)} />;
}

/** A card of rows, with a line between two of them. */
export function SettingRows(props: ComponentProps<"div">) {
  return <SettingCard {...props} className={joinClassNames(styles.rows, props.className)} />;
}

interface SettingRowProps extends Omit<ComponentProps<"div">, "title"> {
  icon?: ReactNode;
  title: ReactNode;
  description?: ReactNode;
  /** What is chosen, or what can be done, at the end of the row. */
  children: ReactNode;
}

/** What a setting is about, and its control. */
export function SettingRow(props: SettingRowProps) {
  const { icon, title, description, children, ...attributes } = props;
  return (
    <div {...attributes} className={styles.row}>
      {icon}
      <div className={styles.text}>
        <strong>{title}</strong>
        {description && <p>{description}</p>}
      </div>
      <div className={styles.end}>{children}</div>
    </div>
  );
}
