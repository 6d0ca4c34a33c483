import type { WorkflowProjectStructure } from "orvanta";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import type { RunReport } from "../../model/runs/index.ts";
import {
  layOutDiagram,
  layRunOntoDiagram,
  readDiagramRun,
  type DiagramGraph,
} from "./graph/index.ts";

/**
 * The graph of the structure with the run laid onto it. While a run goes on, it is made anew only for what it
 * shows: not for text that streams.
 */
export function useDiagramGraph(
  structure: WorkflowProjectStructure | null | undefined,
  report: RunReport | null | undefined,
): DiagramGraph {
  const { language } = useTranslation().i18n;
  const entrypointId = report?.entrypointId;
  const plan = useMemo(() => {
    // The nodes hold texts in it.
    void language;
    return layOutDiagram(structure, entrypointId);
  }, [structure, entrypointId, language]);
  const { nodes, definedNodes, status, durationMs, pendingUserInput, itemCount } =
    readDiagramRun(report);
  return useMemo(
    () =>
      layRunOntoDiagram(plan, {
        nodes,
        definedNodes,
        status,
        durationMs,
        pendingUserInput,
        itemCount,
      }),
    [plan, nodes, definedNodes, status, durationMs, pendingUserInput, itemCount],
  );
}
