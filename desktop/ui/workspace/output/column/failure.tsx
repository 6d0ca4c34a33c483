import { LongText } from "../../../kit/long-text/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import styles from "./column.module.css";

interface FailureProps {
  /** What has failed, where nothing above it says so. */
  title?: string;
  reason?: string;
}

/** Why a run has not succeeded. It is part of what the run says, and told with it. */
export function Failure({ title, reason }: FailureProps) {
  return (
    <Alert
      role="status"
      title={title}
      message={
        reason && (
          <span className={styles.reason}>
            <LongText text={reason} />
          </span>
        )
      }
    />
  );
}
