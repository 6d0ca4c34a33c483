import { SquareTerminal, X } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../../kit/controls/index.ts";
import { PanelHandle } from "../../../kit/panels/index.ts";
import { SectionTitle } from "../../../kit/sheets/index.ts";
import { formatDuration } from "../../../model/diagnostics/index.ts";
import {
  readOutputItemsFromReport,
  type LocalRunRecord,
  type RunNodeReport,
  type RunTimer,
} from "../../../model/runs/index.ts";
import { RunSummaryStrip } from "../../output/index.ts";
import { DiagramNodeIcon, DiagramStatusBadge } from "../canvas/index.ts";
import type { DiagramNode } from "../graph/index.ts";
import { RuntimeTrace } from "./runtime-trace.tsx";
import { DiagramStaticDetailSection } from "./static-detail-section.tsx";
import styles from "./trace.module.css";
import { WorkflowResult } from "./workflow-result.tsx";

const DIAGRAM_DETAIL_MIN_HEIGHT = 180;
const DIAGRAM_DETAIL_MAX_HEIGHT = 620;

interface DiagramTraceDrawerProps {
  node: DiagramNode;
  /** The last execution in the diagram. */
  latestNode?: RunNodeReport;
  run?: LocalRunRecord | null;
  height: number;
  onHeightChange(height: number): void;
  onClose(): void;
}

/** Everything that is known of one node: how it is configured, and what the run has done in it. */
export function DiagramTraceDrawer(props: DiagramTraceDrawerProps) {
  const { node, height, onHeightChange, onClose } = props;
  const { t } = useTranslation("common");
  const { id, kind, label, status, runtimeNode, staticDetails = [] } = node;
  const title = runtimeNode ? `${runtimeNode.order}. ${label}` : label;
  return (
    <section aria-label={t("diagramNodeDetailAria")} className={styles.trace} style={{ height }}>
      <PanelHandle
        className={styles.grip}
        label={t("resizeNodeDetailHeight")}
        title={t("resizeNodeDetailHeight")}
        size={height}
        minSize={DIAGRAM_DETAIL_MIN_HEIGHT}
        maxSize={DIAGRAM_DETAIL_MAX_HEIGHT}
        resizeEdge="top"
        onSizeChange={onHeightChange}
      />
      <header>
        <DiagramNodeIcon kind={kind} />
        <h3 title={title}>{title}</h3>
        {runtimeNode && status && <DiagramStatusBadge status={status} />}
        <Subtitle {...props} />
        <DesktopIconButton size="sm" title={t("closeNodeDetails")} onClick={onClose}>
          <X />
        </DesktopIconButton>
      </header>
      <div className={styles.body}>
        {staticDetails.length > 0 && (
          <SectionTitle
            icon={<DiagramNodeIcon kind={kind} isSection />}
            title={t("nodeConfiguration")}
          />
        )}
        {staticDetails.map((detail, place) => (
          // Two sections may have one title: a provider that is named twice has two sources.
          <DiagramStaticDetailSection key={`${id} ${place} ${detail.title}`} detail={detail} />
        ))}
        <RunDetails {...props} />
      </div>
    </section>
  );
}

function Subtitle({ node, latestNode, run }: DiagramTraceDrawerProps) {
  const { t } = useTranslation("common");
  const { runtimeNode, staticDetails = [] } = node;
  const explain = () => {
    if (runtimeNode) return `${runtimeNode.kind} - ${formatDuration(runtimeNode.durationMs)}`;
    if (staticDetails.length > 0) return t("staticNodeConfigHint");
    if (latestNode) return t("latestNode", { name: latestNode.name, status: latestNode.status });
    return t(run ? "clickNodeToViewTrace" : "runWorkflowToSeeDetails");
  };
  const text = explain();
  return (
    <p className={styles.subtitle} title={text}>
      {text}
    </p>
  );
}

const NO_TIMERS: RunTimer[] = [];

function RunDetails({ node, run }: DiagramTraceDrawerProps) {
  const { t } = useTranslation("common");
  const { kind, runtimeNode, pendingUserInput } = node;
  const report = kind === "result" ? run?.report : undefined;
  const items = useMemo(() => readOutputItemsFromReport(report), [report]);
  const timers = report?.timers ?? NO_TIMERS;
  if (runtimeNode) {
    return (
      <>
        <SectionTitle icon={<DiagramNodeIcon kind={kind} isSection />} title={t("runtimeTrace")} />
        <RuntimeTrace execution={runtimeNode} question={pendingUserInput} />
      </>
    );
  }
  if (!run) return <p className={styles.note}>{t("runWorkflowToCompleteTrace")}</p>;
  if (items.length > 0 || timers.length > 0) {
    return (
      <>
        <SectionTitle icon={<SquareTerminal />} title={t("workflowResult")} />
        <WorkflowResult items={items} timers={timers} />
      </>
    );
  }
  return (
    <>
      <RunSummaryStrip run={run} />
      <p className={styles.note}>{t("noNodeRunDetails")}</p>
    </>
  );
}
