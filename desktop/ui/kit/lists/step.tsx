import { ChevronRight, CircleX, TriangleAlert } from "lucide-react";
import { useState, type ComponentProps, type ReactNode } from "react";
import { chainWheel } from "../scroll/index.ts";
import { Ring } from "../ring/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./step.module.css";

interface StepProps extends Omit<ComponentProps<"div">, "title"> {
  /** Tells the kind. */
  icon?: ReactNode;
  title: string;
  /** A time, a count or an answer. */
  detail?: string;
  /** What is done needs no mark. */
  state?: "running" | "failed" | "cleared";
  /** The state in words, for those who don't see the mark. */
  stateLabel?: string;
  /** Counts when the step first shows; from then on the user decides. */
  defaultOpen?: boolean;
  /** What shows while it is open; without it there is nothing to open. */
  children?: ReactNode;
}

/** One step of a run. */
export function Step(props: StepProps) {
  const { icon, title, detail, state, stateLabel, defaultOpen, children, ...attributes } = props;
  const { "aria-label": label, ...rest } = attributes;
  const [isOpen, setIsOpen] = useState(defaultOpen ?? false);
  const className = joinClassNames(styles.step, attributes.className);
  const summary = (
    <>
      {icon ?? <span className={styles.noIcon} />}
      <span className={styles.title} title={title}>
        {title}
      </span>
      {detail && (
        <span className={styles.detail} title={detail}>
          {detail}
        </span>
      )}
      {state === "running" && <Ring data-tone="running" />}
      {state === "failed" && <CircleX data-tone="danger" />}
      {state === "cleared" && <TriangleAlert data-tone="danger" />}
      {stateLabel && <span data-unseen>{stateLabel}</span>}
    </>
  );
  if (children === undefined) {
    return (
      <div {...rest} className={className}>
        <div className={styles.summary}>{summary}</div>
      </div>
    );
  }
  return (
    <div {...rest} className={className}>
      <details open={isOpen} onToggle={(event) => setIsOpen(event.currentTarget.open)}>
        <summary
          className={styles.summary}
          aria-label={[label ?? title, stateLabel].filter(Boolean).join(", ")}
        >
          {summary}
          <ChevronRight className={styles.chevron} />
        </summary>
        {isOpen && (
          <div ref={chainWheel} className={styles.body}>
            {children}
          </div>
        )}
      </details>
    </div>
  );
}
