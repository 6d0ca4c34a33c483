import { isConversationOpen } from "../../model/projects/index.ts";
import { isRunOpen } from "../../model/runs/index.ts";
import {
  cancelWorkflowRun,
  findConversation,
  readOpenPlace,
  useDesktopStore,
  type DesktopState,
} from "../../store/index.ts";
import { WorkflowRunActiveCancelButton } from "../output/index.ts";

/** Stops the selected run where nothing else does. */
export function CancelShownRun() {
  const runId = useDesktopStore(readRunLeftAlone);
  if (!runId) return undefined;
  return <WorkflowRunActiveCancelButton onClick={() => void cancelWorkflowRun(runId)} />;
}

/** A conversation stops the run that answers in it, as long as there is the conversation, and no later run. */
function readRunLeftAlone(state: DesktopState): string | undefined {
  const { selectedRun: run } = state;
  if (!run || !isRunOpen(run) || !isConversationOpen(state)) return undefined;
  const session = findConversation(readOpenPlace(state), run.conversationId ?? "", state);
  return session?.activeRunId === run.runId ? undefined : run.runId;
}
