/*
 * Connects the output panel to the selected run in the store. While the run is open the panel gets
 * a way to cancel it, and afterwards the actions for its result, so the two are not offered
 * together. Answers to a question that the run asks go straight to the store's actions.
 */
import { isTokenUsageStructureDisplayEnabled } from "../../model/projects/index.ts";
import { isRunOpen } from "../../model/runs/index.ts";
import {
  cancelPendingUserInputRun,
  cancelWorkflowRun,
  openWorkspaceDiagnostic,
  readShownDiagnostic,
  submitUserInput,
  useDesktopStore,
} from "../../store/index.ts";
import { RunOutputPanel, RunResultActions } from "../output/index.ts";

/** What the selected run has shown. Apart from the rest of the view: while it streams, it is drawn in every frame. */
export function RunResult() {
  const run = useDesktopStore((state) => state.selectedRun);
  const outputMarkdown = useDesktopStore((state) => state.runOutputMarkdown);
  const outputStatus = useDesktopStore((state) => state.runOutputStatus);
  const structure = useDesktopStore((state) => state.structure);
  // Stands below the hooks, as React needs all of them to be called in each render, with or
  // without a run.
  if (!run) return undefined;
  const isOpen = isRunOpen(run);
  return (
    <RunOutputPanel
      run={run}
      outputMarkdown={outputMarkdown}
      outputStatus={outputStatus}
      showTokenUsage={isTokenUsageStructureDisplayEnabled(structure, run.entrypointId)}
      onCancelRun={isOpen ? () => cancelWorkflowRun(run.runId) : undefined}
      onSubmitUserInput={submitUserInput}
      onCancelUserInput={cancelPendingUserInputRun}
      actions={!isOpen && <ResultActions />}
    />
  );
}

/** The output calls the diagram a trace. */
const DIAGNOSTIC_VIEWS = { trace: "diagram", logs: "logs" } as const;

/**
 * Translates between the names of the views in both directions. A shown `diagram` marks `trace` as
 * active, and opening `trace` asks for `diagram`; `logs` has the same name on both sides. With
 * nothing shown, no view is active.
 */
function ResultActions() {
  const run = useDesktopStore((state) => state.selectedRun);
  const outputMarkdown = useDesktopStore((state) => state.runOutputMarkdown);
  const shown = useDesktopStore(readShownDiagnostic);
  return (
    <RunResultActions
      activeView={shown === "diagram" ? "trace" : (shown ?? undefined)}
      run={run}
      outputMarkdown={outputMarkdown}
      onOpen={(view) => void openWorkspaceDiagnostic(DIAGNOSTIC_VIEWS[view], { toggle: true })}
    />
  );
}
