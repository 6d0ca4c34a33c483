import { useTranslation } from "react-i18next";
import { Alert, Ring } from "../../../kit/states/index.ts";
import { readWorkflowErrorDisplayMessage } from "../../../model/diagnostics/index.ts";
import type { RunNodeReport } from "../../../model/runs/index.ts";
import type { DiagramUserInput } from "../graph/index.ts";
import { TraceJsonSection } from "./json-section.tsx";
import styles from "./trace.module.css";

interface RuntimeTraceProps {
  execution: RunNodeReport;
  /** The question that the node waits with. */
  question?: DiagramUserInput;
}

/** What one execution was given, what it gave, and what it tells of itself. */
export function RuntimeTrace({ execution, question }: RuntimeTraceProps) {
  const { t } = useTranslation("common");
  const { status, error, input, output, executionInfo } = execution;
  const pending = status === "running" || question !== undefined;
  const name = question && (question.title || question.nodeName || t("userInput"));
  return (
    <>
      {pending && (
        <p className={styles.notice} data-tone={question ? "waiting" : "running"}>
          <Ring />
          {name ? t("waitingUserInputWithName", { name }) : t("nodeExecutingHint")}
        </p>
      )}
      {error && !question && (
        <Alert role="status" message={readWorkflowErrorDisplayMessage(error)} />
      )}
      <TraceJsonSection
        title="input"
        value={input}
        pending={pending}
        pendingText={question && t("waitingUserInputResume")}
      />
      <TraceJsonSection
        title="output"
        value={output}
        pending={pending}
        pendingText={question && t("waitingUserInputFillOutput")}
      />
      <TraceJsonSection
        title="executionInfo"
        value={executionInfo}
        pending={pending}
        pendingText={question && t("waitingUserInputRunResumable")}
        defaultOpen={false}
      />
    </>
  );
}
