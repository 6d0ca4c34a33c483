import type { ReactNode } from "react";
import { Ring } from "../../kit/states/index.ts";
import styles from "./card.module.css";

interface CardProps {
  /** What the whole card does, for whoever can't see it. */
  label: string;
  title?: string;
  icon: ReactNode;
  name: string;
  edited: string;
  /** What kind of thing it is, and what else there is to know. */
  facts: ReactNode;
  badges?: ReactNode;
  isOpening: boolean;
  /** Absent where it can't be opened. */
  onOpen?: () => void;
  menu: ReactNode;
}

/** Something that can be opened: the whole card is its button, beside its menu. */
export function Card(props: CardProps) {
  const { name, isOpening, onOpen } = props;
  return (
    <article className={styles.card} aria-busy={isOpening || undefined}>
      <button
        type="button"
        className={styles.open}
        aria-label={props.label}
        title={props.title}
        disabled={isOpening || !onOpen}
        onClick={onOpen}
      >
        <span className={styles.heading}>
          {props.icon}
          <span className={styles.name}>
            <strong>{name}</strong>
            <small>{props.edited}</small>
          </span>
        </span>
        <span className={styles.facts}>
          {props.facts}
          {props.badges}
        </span>
      </button>
      <span className={styles.corner}>{isOpening ? <Ring /> : props.menu}</span>
    </article>
  );
}
