/*
 * Draws the page of a workflow's runs: the history in a side list, the input where a structure is
 * given, and below it the output of the selected run. The store holds which run is selected;
 * `RunView` reads only its id, while `SelectedRun` reads the whole record, so that streamed output
 * redraws only the latter. Picking a run or starting a new one changes the store, and both
 * components follow from there.
 */
import { GitBranch } from "lucide-react";
import type { WorkflowProjectStructure } from "orvanta";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { useAutoFollowScroll } from "../../kit/scroll/index.ts";
import { Column, SheetBody } from "../../kit/sheets/index.ts";
import {
  cancelPendingUserInputRun,
  cancelWorkflowRun,
  showRun,
  submitUserInput,
  useDesktopStore,
} from "../../store/index.ts";
import { readWorkflowRunRequestId } from "../../model/runs/index.ts";
import { RunOutputPanel } from "../output/index.ts";
import { RunShell, StructureNotice } from "../run-shell/index.ts";
import { RunHistory } from "./run-history.tsx";
import { RunInput } from "./run-input.tsx";

interface RunViewProps {
  workflowId: string;
  /** Absent while it is read, and for a project that can't be run here. */
  structure?: WorkflowProjectStructure;
}

export function RunView({ workflowId, structure }: RunViewProps) {
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  // Selecting the id alone keeps this component still while other fields of the record change.
  const runId = useDesktopStore((state) => state.selectedRun?.runId);
  const runs = useDesktopStore((state) => state.runHistory);
  // Undefined for a new run, and also while the history has no entry for the selected one; the
  // title then falls back to the text for a new workflow.
  const selected = runs.find((run) => run.runId === runId);
  const { scrollRef, handleScroll, resetAutoFollow } = useAutoFollowScroll();
  // Another run starts with following switched on again, even if the user had scrolled up in the
  // one before.
  useEffect(resetAutoFollow, [runId, resetAutoFollow]);
  return (
    <RunShell
      kind={t("workflow")}
      kindIcon={<GitBranch />}
      title={selected?.entrypointTitle ?? selected?.workflowName ?? t("newWorkflow")}
      list={<RunHistory />}
      entryCount={runs.length}
      newLabel={t("newWorkflow")}
      isNew={runId === undefined}
      onNew={() => showRun(null)}
      texts={{
        list: t("historyRailAriaLabel"),
        hideList: t("historyHide"),
        showList: td("showRunHistory"),
        resizeList: t("historyResizeLabel"),
        dragToResizeList: t("historyResizeTitle"),
      }}
    >
      {/* A form is read from its beginning; only output is followed. */}
      <SheetBody ref={runId === undefined ? undefined : scrollRef} onScroll={handleScroll}>
        <Column>
          <StructureNotice />
          {structure && <RunInput workflowId={workflowId} structure={structure} />}
          <SelectedRun canCancel={!structure} />
        </Column>
      </SheetBody>
    </RunShell>
  );
}

/** Apart from the rest of the view: while a run streams, it is drawn in every frame. */
function SelectedRun({ canCancel }: { canCancel: boolean }) {
  const run = useDesktopStore((state) => state.selectedRun);
  if (!run) return undefined;
  // A cancel handler is passed only when no structure was given and a request id can be read from
  // the record; otherwise the panel gets undefined.
  return (
    <RunOutputPanel
      run={run}
      onCancelRun={
        canCancel && readWorkflowRunRequestId(run) ? () => cancelWorkflowRun(run.runId) : undefined
      }
      onSubmitUserInput={submitUserInput}
      onCancelUserInput={cancelPendingUserInputRun}
    />
  );
}
