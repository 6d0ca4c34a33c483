import type { WorkflowProjectStructure } from "orvanta";
import { RunOutputPanel } from "../output/index.ts";
import { Schedules } from "../schedules/index.ts";
import {
  cancelPendingUserInputRun,
  cancelWorkflowRun,
  submitUserInput,
  useDesktopStore,
} from "../../store/index.ts";
import { RunHistory } from "./run-history.tsx";
import { RunInput } from "./run-input.tsx";
import styles from "./run-view.module.css";

interface RunViewProps {
  workflowId: string;
  /** Absent while it is read, and for a project that can't be read. */
  structure?: WorkflowProjectStructure;
}

export function RunView({ workflowId, structure }: RunViewProps) {
  const hasRun = useDesktopStore((state) => state.selectedRun !== null);
  return (
    <div className={styles.view}>
      <div className={styles.run}>
        {structure && (
          <div className={styles.input} data-beside-output={hasRun || undefined}>
            <RunInput workflowId={workflowId} structure={structure} />
          </div>
        )}
        <SelectedRun />
      </div>
      <div className={styles.side}>
        <RunHistory />
        {structure?.entrypoints && (
          <Schedules workflowId={workflowId} entrypoints={structure.entrypoints} />
        )}
      </div>
    </div>
  );
}

/** Apart from the rest of the view: while a run streams, it is drawn in every frame. */
function SelectedRun() {
  const run = useDesktopStore((state) => state.selectedRun);
  if (!run) return undefined;
  return (
    <RunOutputPanel
      run={run}
      onCancelRun={() => cancelWorkflowRun(run.runId)}
      onSubmitUserInput={submitUserInput}
      onCancelUserInput={cancelPendingUserInputRun}
    />
  );
}
