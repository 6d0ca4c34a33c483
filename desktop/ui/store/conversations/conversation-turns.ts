/** What runs bring to the conversations that asked for them. */
import {
  applyRuntimeEventToConversations,
  isConversationRequestActive,
  normalizeWorkflowConversations,
  readConversationAssistantItems,
  sanitizeStoredWorkflowConversations,
  syncCompletedConversationRun,
  syncWaitingConversationRun,
  type WorkflowConversations,
} from "../../model/conversations/index.ts";
import { appendFailureOutputItem } from "../../model/output/index.ts";
import { readCurrentTime } from "../../model/records/index.ts";
import {
  mapConversationRunStatus,
  readLocalRunFailureMessage,
  readOutputItemsFromReport,
  readReportConversationId,
  readReportConversationTitle,
  readReportTokenUsage,
  readReportWorkflowError,
  readTerminalWorkflowRunStatus,
  type LocalProjectRuntimeEvent,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import type { RunRequest } from "../runs/run.ts";
import { showError, useDesktopStore } from "../record/index.ts";

/** Reads the stored conversations. Until that has succeeded none is saved: a save replaces them all. */
export async function hydrateLocalDesktopState(): Promise<void> {
  try {
    const stored = await window.orvantaDesktop.readLocalDesktopState();
    // Both values are set in one step. If the flag came first, a change in between could save
    // conversations that lack the stored ones. What the page held until now is replaced, not
    // merged.
    useDesktopStore.setState({
      localDesktopStateHydrated: true,
      workflowConversations: normalizeWorkflowConversations(stored.workflowConversations),
    });
  } catch (error) {
    // The flag is left as it was, so after a failed first read updateConversations keeps changes
    // in the page only.
    showError(error);
  }
}

/**
 * Gives the change the newest conversations, puts its result into the store and then saves all of
 * them. The change has to return its result at once, as it is not awaited.
 */
export function updateConversations(
  change: (conversations: WorkflowConversations) => WorkflowConversations,
): void {
  const state = useDesktopStore.getState();
  const workflowConversations = change(state.workflowConversations);
  useDesktopStore.setState({ workflowConversations });
  if (!state.localDesktopStateHydrated) return;
  // Only the saved copy is sanitized; the store keeps the full one. Nobody waits for the save, so
  // a failure is shown and the page keeps its change.
  window.orvantaDesktop
    .saveLocalConversations(sanitizeStoredWorkflowConversations(workflowConversations))
    .catch(showError);
}

/** All events belong to one run. They are saved with the end of its turn. */
export function applyEventsToConversations(
  conversations: WorkflowConversations,
  events: LocalProjectRuntimeEvent[],
): WorkflowConversations {
  // Each event builds on the result of the one before, so their order counts. One without a
  // conversation or request ID changes nothing: of three events whose second lacks a request ID,
  // the first and third are applied. The store is not touched here; the caller gets the result.
  return events.reduce(
    (next, { projectId: workflowId, conversationId, requestId, event }) =>
      conversationId && requestId
        ? applyRuntimeEventToConversations(next, event, { workflowId, conversationId, requestId })
        : next,
    conversations,
  );
}

/** Puts the run's final answer into the conversation that asked for it, unless the user has cancelled the turn. */
export function finishConversationTurn(
  { workflowId, requestId }: RunRequest,
  conversationId: string | undefined,
  run: LocalRunRecord,
): void {
  // A run may belong to no conversation, and its turn may have ended while it was under way. In
  // both cases the conversations stay as they are, and nothing is saved.
  const { workflowConversations } = useDesktopStore.getState();
  const isActive =
    conversationId &&
    isConversationRequestActive(workflowConversations, workflowId, conversationId, requestId);
  if (!isActive) return;
  updateConversations((conversations) => {
    const turn = { conversations, workflowId, conversationId, requestId };
    const { report, runId } = run;
    // The report may name a conversation of its own, so that ID is handed on beside the one that
    // asked.
    const end = {
      ...turn,
      runId,
      requestedConversationId: conversationId,
      resolvedConversationId: readReportConversationId(report),
      updatedAt: readCurrentTime(),
    };
    // A question to the user doesn't complete the turn, so this case has to leave before a final
    // status and answer are worked out.
    if (run.status === "waiting_for_input") return syncWaitingConversationRun(end);
    const status = readTerminalWorkflowRunStatus(run) ?? run.status;
    const answer = readOutputItemsFromReport(report);
    // A success keeps its answer even when that is empty, and a failed run keeps whatever its
    // report contains. Only a failure without any answer falls back on the items that the
    // conversation already has: with two of them there, the failure is added behind those two, so
    // what the user has already seen remains.
    const items =
      status === "success" || answer.length > 0
        ? answer
        : appendFailureOutputItem(readConversationAssistantItems(turn), {
            status,
            message: readLocalRunFailureMessage(report, run),
            error: readReportWorkflowError(report),
          });
    // The run's status is translated into one for conversations only here, since the choice of
    // items above compares the run's own.
    return syncCompletedConversationRun({
      ...end,
      items,
      status: mapConversationRunStatus(status),
      conversationTitle: readReportConversationTitle(report),
      tokenUsage: readReportTokenUsage(report),
    });
  });
}
