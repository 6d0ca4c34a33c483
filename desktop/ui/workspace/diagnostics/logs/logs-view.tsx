/*
 * Shows run logs from the desktop store: one run, or in a conversation the list of its runs. For a
 * conversation, the history, the local records and the selected run are merged at each render, so
 * live output shows up at once. History entries are turned into records beforehand and kept until
 * the history changes. The details of each run are drawn by RunLogDetails.
 */
import { SquareTerminal } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { SheetBody } from "../../../kit/sheets/index.ts";
import { EmptyState, LoadingState } from "../../../kit/states/index.ts";
import { isConversationOpen } from "../../../model/projects/index.ts";
import { readOpenRuns } from "../../../model/runs/index.ts";
import {
  openWorkspaceDiagnostic,
  readOpenConversations,
  useDesktopStore,
} from "../../../store/index.ts";
import { collectConversationRunRecords, createSummaryRunRecord } from "./conversation-runs.ts";
import styles from "./logs.module.css";
import { RunLogDetails } from "./run-log-details.tsx";

/**
 * Stands outside the components so that the rows get the same function at every render. It
 * switches the drawer to the diagram of the given run.
 */
const openDiagram = (runId: string) => void openWorkspaceDiagnostic("diagram", { runId });

/** The logs of the selected run, or in a conversation those of all its runs. */
export function LogsView() {
  const isConversation = useDesktopStore(isConversationOpen);
  return (
    <SheetBody>
      <div className={styles.logs}>{isConversation ? <ConversationLogs /> : <RunLogs />}</div>
    </SheetBody>
  );
}

function RunLogs() {
  const { t } = useTranslation("common");
  const run = useDesktopStore((state) => state.selectedRun);
  // The key makes another run start with fresh details instead of taking over what was unfolded
  // for the last one.
  if (run) return <RunLogDetails key={run.runId} run={run} isReportOpen />;
  return (
    <EmptyState
      icon={<SquareTerminal />}
      title={t("noLogsTitle")}
      description={t("noLogsDescription")}
    />
  );
}

function ConversationLogs() {
  const { t } = useTranslation("common");
  const selectedRun = useDesktopStore((state) => state.selectedRun);
  const runHistory = useDesktopStore((state) => state.runHistory);
  const isLoading = useDesktopStore((state) => state.historyLoading);
  const localRunRecords = useDesktopStore(readOpenRuns);
  // Finds the active session of the selected workflow. A workflow without conversations gives
  // undefined, and the collection below then comes out empty.
  const session = useDesktopStore((state) => {
    const conversations = readOpenConversations(state)[state.selectedWorkflow];
    return conversations?.sessions.find(
      ({ conversationId }) => conversationId === conversations.activeConversationId,
    );
  });
  // A streaming answer changes one run in every frame, and all others must stay the same.
  const summaries = useMemo(() => runHistory.map(createSummaryRunRecord), [runHistory]);
  // Not memoized, because the selected run changes with the stream. The summaries passed in keep
  // their identity, so rows of finished runs receive the same record as before.
  const runs = collectConversationRunRecords(session, { selectedRun, summaries, localRunRecords });

  // Loading matters only while there is nothing to show. Runs already known stay visible while the
  // history is being read.
  if (runs.length === 0) {
    return isLoading ? (
      <LoadingState
        title={t("loadingConversationLogs")}
        description={t("readingConversationLogs")}
      />
    ) : (
      <EmptyState
        icon={<SquareTerminal />}
        title={t("noConversationLogs")}
        description={t("noConversationLogsDescription")}
      />
    );
  }
  // The report of the selected run is marked as open, those of the others are not. Keys by run id
  // keep each row's state when a newer run moves in above it.
  return (
    <>
      <p className={styles.note}>{t("conversationRunCount", { count: runs.length })}</p>
      {runs.map((run) => (
        <RunLogDetails
          key={run.runId}
          run={run}
          isReportOpen={run.runId === selectedRun?.runId}
          onOpenDiagram={openDiagram}
        />
      ))}
    </>
  );
}
