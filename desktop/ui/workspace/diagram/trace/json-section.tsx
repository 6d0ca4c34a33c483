import { Clock } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { CollapsibleSection } from "../../../kit/sheets/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import { DiagnosticText } from "../../../kit/text-viewer/index.ts";
import { formatJson } from "../../../model/diagnostics/index.ts";
import styles from "./trace.module.css";

interface TraceJsonSectionProps {
  title: string;
  /** Null is a value, too. */
  value: unknown;
  /** The value may still come. */
  pending?: boolean;
  pendingText?: string;
  defaultOpen?: boolean;
}

export function TraceJsonSection(props: TraceJsonSectionProps) {
  const { title, value, pending = false, pendingText, defaultOpen = true } = props;
  const { t } = useTranslation("common");
  const emptyMeta = t(pending ? "traceRunning" : "traceEmpty");
  return (
    <CollapsibleSection
      title={title}
      meta={value === undefined ? emptyMeta : "JSON"}
      defaultOpen={defaultOpen}
    >
      {() =>
        value !== undefined ? (
          <JsonBlock title={title} value={value} />
        ) : (
          <p className={styles.note}>
            {pending ? <Ring /> : <Clock />}
            {pending ? (pendingText ?? t("tracePending")) : t("traceEmptyData")}
          </p>
        )
      }
    </CollapsibleSection>
  );
}

/** Megabytes of JSON are written out once, not at every update of the run. */
export function JsonBlock({ title, value }: { title: string; value: unknown }) {
  const text = useMemo(() => formatJson(value), [value]);
  return <DiagnosticText text={text} ariaLabel={title} />;
}
