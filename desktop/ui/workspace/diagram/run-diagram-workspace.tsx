/*
 * Joins the structure of a workflow with the report of a run into one graph, and shows it with the
 * details of the chosen node below. The graph feeds the choice of the node, and the canvas and the
 * drawer both work on that choice. Without an open project, or before the first structure has
 * come, an empty state takes the place of the canvas. A failed preview is told above the diagram
 * and doesn't replace it, and the warnings of the structure come last.
 */
import { TriangleAlert, Workflow } from "lucide-react";
import { memo, useMemo, useState } from "react";
import { Trans, useTranslation } from "react-i18next";
import { SectionTitle } from "../../kit/sheets/index.ts";
import { Alert, EmptyState, Ring } from "../../kit/states/index.ts";
import { joinClassNames } from "../../kit/theme/index.ts";
import type { WorkflowStructureResult } from "../../model/projects/index.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import { DiagramGraphView } from "./canvas/index.ts";
import styles from "./run-diagram-workspace.module.css";
import { DiagramTraceDrawer } from "./trace/index.ts";
import { useChosenNode } from "./use-chosen-node.ts";
import { useDiagramGraph } from "./use-diagram-graph.ts";

const DIAGRAM_DETAIL_DEFAULT_HEIGHT = 260;

interface RunDiagramWorkspaceProps {
  /** The run that is laid onto the graph. */
  run?: LocalRunRecord | null;
  /** The id of the open project. */
  selectedWorkflow?: string;
  /**
   * Nothing here means that no preview has come yet: the canvas shows the empty state, and neither
   * details nor warnings appear.
   */
  structure?: WorkflowStructureResult | null;
  /** Why the last preview of the structure failed. The diagram before it stays. */
  structureError?: string;
  structureLoading?: boolean;
}

/** The steps of a workflow as a graph, what a run has done in them, and below it one step in detail. */
export const RunDiagramWorkspace = memo(function RunDiagramWorkspace(
  props: RunDiagramWorkspaceProps,
) {
  const { run, selectedWorkflow, structure, structureError = "", structureLoading = false } = props;
  const { t } = useTranslation("common");
  // All hooks stand before the early return for a missing project. React needs them in the same
  // order at each rendering, so none may move below it.
  const graph = useDiagramGraph(structure?.structure, run?.report);
  const [selectedNode, selectNode] = useChosenNode({
    nodes: graph.nodes,
    structure,
    entrypointId: run?.report.entrypointId,
  });
  // Kept here and not in the drawer, which goes away when no node is chosen. So the height
  // outlasts closing the details and choosing another step.
  const [detailHeight, setDetailHeight] = useState(DIAGRAM_DETAIL_DEFAULT_HEIGHT);
  // The last in the order of the graph's nodes, which need not be the one that started last.
  const latestNode = useMemo(
    () => graph.nodes.findLast(({ runtimeNode }) => runtimeNode)?.runtimeNode,
    [graph.nodes],
  );

  // Tells a missing project apart from a missing structure, which has its own empty state further
  // down.
  if (!selectedWorkflow) {
    return (
      <EmptyState
        icon={<Workflow />}
        title={t("noWorkflowSelected")}
        description={t("noWorkflowSelectedDescription")}
      />
    );
  }
  // Made once for two places: the canvas takes it as a property, and without a structure it stands
  // above the empty state. Until the structure gives a name, the id of the project has to do.
  const caption = (
    <p className={joinClassNames(styles.caption, !structure && styles.alone)}>
      <strong>{structure?.workflowName ?? selectedWorkflow}</strong>
      <span>· {t(structure ? "localStructurePreview" : "awaitingStructurePreview")}</span>
      {structureLoading && <Ring />}
    </p>
  );
  const warnings = structure?.structure.diagnostics.warnings ?? [];
  return (
    <div className={styles.workspace}>
      {structureError && <StructureFailure message={structureError} />}
      <div className={styles.canvas}>
        {structure ? (
          <DiagramGraphView
            graph={graph}
            selectedNodeId={selectedNode?.id}
            onSelectNode={selectNode}
            caption={caption}
          />
        ) : (
          <>
            {caption}
            <EmptyState
              icon={<Workflow />}
              title={t("noDiagramTitle")}
              description={t("awaitingStructureDescription")}
            />
          </>
        )}
      </div>
      {structure && selectedNode && (
        <DiagramTraceDrawer
          node={selectedNode}
          latestNode={latestNode}
          run={run}
          height={detailHeight}
          onHeightChange={setDetailHeight}
          onClose={() => selectNode(undefined)}
        />
      )}
      {warnings.length > 0 && (
        <div className={styles.warnings}>
          <SectionTitle icon={<TriangleAlert />} title={t("diagnosticsTitle")} />
          {warnings.map(({ message }, place) => (
            <p key={place}>{message}</p>
          ))}
        </div>
      )}
    </div>
  );
});

/** What a project without an id fails with; it can be mended in one line. */
const MISSING_ID = 'package.json must include string "id"';

/**
 * Shows the message as it came, with a note that goes with each failure. The hint is added only if
 * the message contains the known text; otherwise `hint` is `false`, which React leaves out.
 */
function StructureFailure({ message }: { message: string }) {
  const { t } = useTranslation("common");
  const hint = message.includes(MISSING_ID) && (
    <Trans
      t={t}
      i18nKey="fixPackageJsonId"
      values={{ fileName: "package.json", fieldName: "id" }}
      components={{ code: <code /> }}
    />
  );
  return (
    <Alert
      className={styles.failure}
      message={
        <>
          {message}
          <small>
            {t("structurePreviewFailureNote")} {hint}
          </small>
        </>
      }
    />
  );
}
