/**
 * Replays a run into the records that the page shows, from what its run process prints:
 *
 *     ORVANTA_DESKTOP_RUNTIME_EVENTS=1 npx orvanta json examples/rubber-duck | node scripts/replay-run.ts
 */
import { createInterface } from "node:readline";
import type { Readable } from "node:stream";
import { ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX as EVENT_PREFIX } from "@orvanta/shared/run-process";
import { ReportFinder } from "@orvanta/shared/run-report";
import {
  appendConversationMessages,
  applyRuntimeEventToConversations,
  createConversationSession,
  createConversationTurnMessages,
  isConversationRequestActive,
  syncCompletedConversationRun,
  type ConversationSession,
  type WorkflowConversations,
} from "../desktop/ui/model/conversations/index.ts";
import {
  applyRuntimeEventToRunRecord,
  isWorkflowExecutionReportWire,
  readAnswerEnd,
  readReportConversationTitle,
  type LocalRunRecord,
  type RunReport,
  type RuntimeEvent,
} from "../desktop/ui/model/runs/index.ts";

/**
 * The same pair goes to the opening messages, to each event and to the closing step. The test
 * repeats it when it builds the run record in one batch, so the two must stay equal.
 */
const REQUEST = { workflowId: "replay", requestId: "req-replay" };

export interface RunProcessOutput {
  events: RuntimeEvent[];
  /**
   * Undefined where the output held nothing that passes the check for a report.
   */
  report?: RunReport;
}

/** Separates the events of a run from its report and from what the workflow itself prints. */
export async function readRunProcessOutput(output: Readable): Promise<RunProcessOutput> {
  const events: RuntimeEvent[] = [];
  const reports = new ReportFinder();
  // Lines arrive without their ends, so "\n" is put back for the finder.
  for await (const line of createInterface(output)) {
    // A line with the prefix but without valid JSON behind it throws, and the whole read fails
    // with it.
    if (line.startsWith(EVENT_PREFIX)) events.push(JSON.parse(line.slice(EVENT_PREFIX.length)));
    else reports.take(`${line}\n`);
  }
  const { report } = reports;
  return { events, report: isWorkflowExecutionReportWire(report) ? report : undefined };
}

/** The record of the run, and the conversation where the run answers in one. */
export function replayRun({ events, report }: RunProcessOutput): {
  run: LocalRunRecord | null;
  conversation?: ConversationSession;
} {
  const { workflowId, requestId } = REQUEST;
  const messages = createConversationTurnMessages({ requestId, messageText: "Replay" });
  // The turn's messages are in the conversation before the first event is applied, and the session
  // below names their request as the active one.
  const session = appendConversationMessages(createConversationSession(), messages);
  const { conversationId } = session;

  let run: LocalRunRecord | null = null;
  let conversations: WorkflowConversations = {
    [workflowId]: { sessions: [{ ...session, activeRequestId: requestId }] },
  };
  // Run and conversations are each folded over the events in printed order. Without events the run
  // stays null.
  for (const event of events) {
    run = applyRuntimeEventToRunRecord(run, event, REQUEST);
    conversations = applyRuntimeEventToConversations(conversations, event, {
      ...REQUEST,
      conversationId,
    });
  }
  // Only the report tells whether the run answers in a conversation, so the one built above is
  // dropped here if the report names none.
  if (!report?.conversationId) return { run };

  // Where the events have already ended the request, this step is skipped. Otherwise the report
  // closes it: the session is named by the id made here, and the report's own id is handed over
  // beside it.
  if (isConversationRequestActive(conversations, workflowId, conversationId, requestId)) {
    conversations = syncCompletedConversationRun({
      conversations,
      ...REQUEST,
      requestedConversationId: conversationId,
      resolvedConversationId: report.conversationId,
      ...readAnswerEnd({ ...run!, report }),
      conversationTitle: readReportConversationTitle(report),
    });
  }
  return { run, conversation: conversations[workflowId]!.sessions[0] };
}

// The test imports this module too, and must not start reading standard input by doing so.
if (import.meta.main) {
  const records = replayRun(await readRunProcessOutput(process.stdin));
  console.log(JSON.stringify(records, null, 2));
}
