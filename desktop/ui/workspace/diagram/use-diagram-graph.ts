import type { WorkflowProjectStructure } from "orvanta";
import { useEffect, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import type { RunReport } from "../../model/runs/index.ts";
import {
  layOutDiagram,
  layRunOntoDiagram,
  readDiagramRun,
  type DiagramGraph,
} from "./graph/index.ts";

/**
 * The graph of the structure with the run laid onto it. While a run goes on, it is made anew at most once a
 * frame, and only for what it shows: not for text that streams.
 */
export function useDiagramGraph(
  structure: WorkflowProjectStructure | null | undefined,
  currentReport: RunReport | null | undefined,
): DiagramGraph {
  const { language } = useTranslation().i18n;
  const report = useOncePerFrame(currentReport);
  const entrypointId = report?.entrypointId;
  const plan = useMemo(() => {
    // The nodes hold texts in it.
    void language;
    return layOutDiagram(structure, entrypointId);
  }, [structure, entrypointId, language]);
  const { nodes, status, durationMs, pendingUserInput, itemCount } = readDiagramRun(report);
  return useMemo(
    () => layRunOntoDiagram(plan, { nodes, status, durationMs, pendingUserInput, itemCount }),
    [plan, nodes, status, durationMs, pendingUserInput, itemCount],
  );
}

function useOncePerFrame<Value>(value: Value): Value {
  const [shown, setShown] = useState(value);
  useEffect(() => {
    if (value === shown) return undefined;
    const frame = requestAnimationFrame(() => setShown(value));
    return () => cancelAnimationFrame(frame);
  }, [value, shown]);
  return shown;
}
