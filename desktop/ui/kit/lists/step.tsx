import { ChevronRight, CircleX } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Ring } from "../states/ring.tsx";
import { joinClassNames } from "../theme/index.ts";
import styles from "./step.module.css";

export function Steps(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.steps, props.className)} />;
}

export interface StepProps extends Omit<ComponentProps<"details">, "title"> {
  /** Tells the kind. */
  icon: ReactNode;
  title: string;
  /** A time, a count or an answer. */
  detail?: string;
  /** What is done needs no mark. */
  state?: "running" | "failed";
  /** What shows when it is opened; without it there is nothing to open. */
  children?: ReactNode;
}

/** One step of a run. */
export function Step({ icon, title, detail, state, children, ...props }: StepProps) {
  const className = joinClassNames(styles.step, props.className);
  const summary = (
    <>
      {icon}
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
    </>
  );
  if (children === undefined) {
    return (
      <div className={className}>
        <div className={styles.summary}>{summary}</div>
      </div>
    );
  }
  return (
    <details {...props} className={className}>
      <summary className={styles.summary}>
        {summary}
        <ChevronRight className={styles.chevron} />
      </summary>
      <div className={styles.body}>{children}</div>
    </details>
  );
}
