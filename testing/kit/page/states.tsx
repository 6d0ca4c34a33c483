/** How things stand. */
import { FileText } from "lucide-react";
import {
  Alert,
  Badge,
  Chip,
  ChipButton,
  EmptyState,
  FailedState,
  LoadingState,
  ProgressBar,
  Ring,
  Skeleton,
  StatusDot,
} from "../../../desktop/ui/kit/states/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/**
 * Both rows go through the same tones in the same order: success, running, waiting, warning,
 * danger, and last one with no tone stated. The first row has words, the second only marks.
 * Running is a Ring in both, not a StatusDot, so a tone that is added needs its place in each row.
 */
export function Tones() {
  return (
    <Part title="Tones">
      <div className={styles.row}>
        <Badge variant="success">Done</Badge>
        <Badge variant="running">
          <Ring /> Running
        </Badge>
        <Badge variant="waiting">Waiting for input</Badge>
        <Badge variant="warning">Local changes</Badge>
        <Badge variant="danger">Failed</Badge>
        <Badge>Aborted</Badge>
      </div>
      <div className={styles.row}>
        <StatusDot tone="success" />
        <Ring data-tone="running" />
        <StatusDot tone="waiting" />
        <StatusDot tone="warning" />
        <StatusDot tone="danger" />
        <StatusDot />
        <Chip>Local development</Chip>
        <ChipButton>Careful</ChipButton>
      </div>
    </Part>
  );
}

/**
 * The handlers are empty, so closing the alert or retrying changes nothing here. The progress bars
 * cover four cases: a value, the same value paused, no value at all, and unlimited. The 37% in the
 * labels is typed by hand and has to change together with `value`. Of the alerts, only the first
 * states no tone and has a handler for closing.
 */
export function States() {
  return (
    <>
      <Part title="Alerts">
        <Alert message="Cannot connect to the Orvanta Server." onClose={() => {}} />
        <Alert tone="warning" title="The source is still editable." message="Open package.json" />
        <Alert tone="success" message="Market day was published as 1.4.0." />
        <Alert tone="info" message="Unsaved local workspaces are not affected." />
      </Part>
      <Part title="Progress">
        <ProgressBar aria-label="Downloading 37%" value={37} />
        <ProgressBar aria-label="Download paused at 37%" value={37} isPaused />
        <ProgressBar aria-label="Installing" />
        <ProgressBar aria-label="Monthly quota" aria-valuetext="Unlimited" isUnlimited />
      </Part>
      <Part title="States">
        <div className={styles.columns}>
          <FailedState
            title="Failed to load KV data"
            description="The server returned an empty response."
            onRetry={() => {}}
          />
          <LoadingState title="Loading history" />
          <Skeleton />
          <EmptyState
            isNote
            icon={<FileText />}
            title="No documents yet"
            description="Your first Markdown document will appear here."
          />
        </div>
      </Part>
    </>
  );
}
