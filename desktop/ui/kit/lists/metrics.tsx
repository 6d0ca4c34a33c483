import type { ComponentProps } from "react";
import { joinClassNames, type Tone } from "../theme/index.ts";
import styles from "./metrics.module.css";

/** A few figures side by side. */
export function Metrics(props: ComponentProps<"dl">) {
  return <dl {...props} className={joinClassNames(styles.metrics, props.className)} />;
}

interface MetricProps {
  label: string;
  value: string;
  tone?: Tone;
}

export function Metric({ label, value, tone }: MetricProps) {
  return (
    <div>
      <dt>{label}</dt>
      <dd data-tone={tone} title={value}>
        {value}
      </dd>
    </div>
  );
}
