import { Clock } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Well } from "../../../kit/sheets/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import { formatJson } from "../../../model/diagnostics/index.ts";
import { RunDiagnosticTextViewer } from "../../diagnostics/text-viewer/index.ts";
import { TraceSection } from "./section.tsx";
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
    <TraceSection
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
    </TraceSection>
  );
}

/** What is seen at once needs no search. */
const SHORT_LINES = 12;

/** Megabytes of JSON are written out once, not at every update of the run. */
export function JsonBlock({ title, value }: { title: string; value: unknown }) {
  const text = useMemo(() => formatJson(value), [value]);
  const isShort = text.length < 1000 && text.split("\n").length <= SHORT_LINES;
  if (isShort) return <Well aria-label={title}>{text}</Well>;
  return <RunDiagnosticTextViewer value={text} maxHeight="18rem" ariaLabel={title} />;
}
