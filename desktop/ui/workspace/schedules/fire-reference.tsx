import type { WorkflowScheduleFire } from "../../../host/store/types.ts";
import { Button } from "../../kit/controls/index.ts";
import { selectRun } from "../../store/index.ts";
import { formatFireReference } from "./schedule-texts.ts";
import styles from "./schedules.module.css";

interface FireReferenceProps {
  fire: WorkflowScheduleFire;
  /** Called when the run is going to be shown. */
  onLeave?(): void;
}

/** The run that a fire has started, which a press shows, or why there is none. */
export function FireReference({ fire, onLeave }: FireReferenceProps) {
  const { id, runId } = fire;
  if (!runId) return <code>{formatFireReference(fire, id)}</code>;
  return (
    <Button
      size="sm"
      title={runId}
      className={styles.run}
      onClick={() => {
        onLeave?.();
        void selectRun(runId);
      }}
    >
      <code>{runId}</code>
    </Button>
  );
}
