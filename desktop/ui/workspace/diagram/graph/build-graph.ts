/**
 * The graph of one entrypoint, with a run laid onto it.
 *
 * The steps and their texts come from the workflow's source and stay the same while a run goes on. So the
 * graph is made in two steps: `layOutDiagram` when the source changes, `layRunOntoDiagram` for every
 * update of the run. Nodes that a run has not come to are the same objects in both.
 */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowProjectStructure, WorkflowStructureTreeItem } from "orvanta";
import { diagramStatus } from "../../../model/diagnostics/index.ts";
import { readOutputItemsFromReport, type RunReport } from "../../../model/runs/index.ts";
import type { DiagramDefinitions } from "../details/index.ts";
import { CallExecutionFinder } from "./call-executions.ts";
import { matchRun, readRuntimeLoopIterationCount, type DiagramRunMatch } from "./match-run.ts";
import { createWorkflowInputNodeInfo, createWorkflowResultNodeInfo } from "../texts/index.ts";
import { routeDiagramEdge } from "./edge-route.ts";
import { diagramEdgeStatus } from "./edge-status.ts";
import {
  DIAGRAM_NODE_HEIGHT,
  DIAGRAM_NODE_WIDTH,
  DIAGRAM_PADDING_X,
  DIAGRAM_PADDING_Y,
  readCentre,
} from "./grid.ts";
import { DiagramLayout } from "./layout.ts";
import { measureDiagramSequence } from "./measure.ts";
import type { DiagramGraph, DiagramNode } from "./types.ts";

const INPUT_ID = "diagram-input";
const RESULT_ID = "diagram-result";
const NO_DEFINITIONS: DiagramDefinitions = { nodes: {}, apiCalls: [], variables: {}, registry: {} };

/** A diagram without a run. */
interface DiagramPlan {
  graph: DiagramGraph;
  items: WorkflowStructureTreeItem[];
  definitions: DiagramDefinitions;
  calls: CallExecutionFinder;
  /** None where the steps are those of all workflows in the project. */
  workflowName?: string;
}

export function buildDiagramGraph(
  structure?: WorkflowProjectStructure | null,
  report?: RunReport | null,
): DiagramGraph {
  return layRunOntoDiagram(layOutDiagram(structure, report?.entrypointId), readDiagramRun(report));
}

/** An id that no entrypoint has draws no steps; only without an id the default one is meant. */
export function layOutDiagram(
  structure?: WorkflowProjectStructure | null,
  entrypointId = structure?.defaultEntrypoint,
): DiagramPlan {
  const { entrypoints = [], definitions = NO_DEFINITIONS } = structure ?? {};
  const entrypoint = entrypoints.find(({ id }) => id === entrypointId);
  const source = entrypoint ?? structure;
  const items = source?.execution?.children ?? [];
  const width = measureDiagramSequence(items);
  const centre = readCentre(0, width);

  const layout = new DiagramLayout(definitions);
  const input = layout.add(
    {
      id: INPUT_ID,
      kind: "workflow-input",
      label: i18n.t("diagramInput"),
      detail: i18n.t("workflowArguments"),
      info: createWorkflowInputNodeInfo(source?.params),
    },
    { leafIds: [], nextRow: 0 },
    centre,
  );
  const end = layout.layoutDiagramSequence(items, { startColumn: 0, width }, input);
  layout.add(
    {
      id: RESULT_ID,
      kind: "result",
      label: i18n.t("diagramResult"),
      detail: i18n.t("workflowOutput"),
      info: createWorkflowResultNodeInfo({ itemCount: 0 }),
    },
    end,
    centre,
  );

  const { nodes, edges, loops } = layout;
  const rights = [
    ...nodes.map(({ x }) => x + DIAGRAM_NODE_WIDTH),
    ...loops.map((b) => b.x + b.width),
  ];
  const bottoms = [
    ...nodes.map(({ y }) => y + DIAGRAM_NODE_HEIGHT),
    ...loops.map((box) => box.y + box.height),
  ];
  const places = new Map(nodes.map((node) => [node.id, node]));
  const graph = {
    nodes,
    edges: edges.map((edge) => {
      return { ...edge, route: routeDiagramEdge(places.get(edge.from)!, places.get(edge.to)!) };
    }),
    loops,
    width: Math.max(...rights) + DIAGRAM_PADDING_X,
    height: Math.max(...bottoms) + DIAGRAM_PADDING_Y,
  };
  const calls = new CallExecutionFinder(definitions);
  return { graph, items, definitions, calls, workflowName: entrypoint?.workflowName };
}

/** What the graph shows of a run. */
export interface DiagramRun extends Partial<
  Pick<RunReport, "nodes" | "definedNodes" | "status" | "durationMs" | "pendingUserInput">
> {
  /** Of the output that the user has seen. */
  itemCount: number;
}

export function readDiagramRun(report?: RunReport | null): DiagramRun {
  const { nodes, definedNodes, status, durationMs, pendingUserInput } = report ?? {};
  const itemCount = readOutputItemsFromReport(report).length;
  return { nodes, definedNodes, status, durationMs, pendingUserInput, itemCount };
}

export function layRunOntoDiagram(
  { graph, items, definitions, calls, workflowName }: DiagramPlan,
  run: DiagramRun,
): DiagramGraph {
  const { nodes, definedNodes, status, durationMs } = run;
  if (!nodes) return graph;
  const executions = calls.find({ nodes, definedNodes }, workflowName);
  const matches: DiagramRunMatch = matchRun(
    { ...run, isEntrypoint: workflowName !== undefined },
    executions,
    items,
    definitions,
  );
  // Whatever becomes of a run, it has had its input.
  if (status) matches.set(INPUT_ID, { status: "success" });
  // While it works, nobody knows how long it takes.
  const resultMs = status === "running" ? undefined : durationMs;
  matches.set(RESULT_ID, { status: diagramStatus(status), durationMs: resultMs });

  const readStatus = (id: string) => matches.get(id)?.status;
  return {
    ...graph,
    nodes: graph.nodes.map((node): DiagramNode => {
      const match = matches.get(node.id);
      if (!match) return node;
      const info = node.id === RESULT_ID ? createWorkflowResultNodeInfo(run) : node.info;
      return { ...node, ...match, info };
    }),
    edges: graph.edges.map((edge) => {
      const edgeStatus = diagramEdgeStatus(readStatus(edge.from), readStatus(edge.to));
      return edgeStatus ? { ...edge, status: edgeStatus } : edge;
    }),
    loops: graph.loops.map((loop) => {
      const match = matches.get(loop.id);
      if (!match) return loop;
      const rounds = readRuntimeLoopIterationCount(match.runtimeNode);
      return { ...loop, status: match.status, ...(rounds && { detail: `${rounds}×` }) };
    }),
  };
}
