/*
 * Connects the page's store to the host: runtime events, changed schedules and changed files go to
 * the store functions that take them in. After that it starts the followers that work within the
 * store itself.
 */
import { startConversationQueues } from "./conversations/index.ts";
import { applyLocalWorkspaceFolderFileChanged } from "./files/index.ts";
import { loadRunHistory } from "./history/index.ts";
import { applyLocalProjectFilesChanged } from "./projects/index.ts";
import { stopPublishingWithOwner } from "./publishing/index.ts";
import { useDesktopStore } from "./record/index.ts";
import { enqueueLocalRuntimeEvent, followListedRuns } from "./runs/index.ts";
import { followDisabledTools } from "./structure/index.ts";

/** Called once for each page: from now on it hears what the host tells. */
export function startDesktopStore(): void {
  const { orvantaDesktop } = window;
  orvantaDesktop.onLocalProjectRuntimeEvent(enqueueLocalRuntimeEvent);
  orvantaDesktop.onLocalWorkflowSchedulesChanged(({ workflowId }) => {
    // The history on show is that of the selected project, so a change to another project's
    // schedules starts no reading.
    if (workflowId === useDesktopStore.getState().selectedWorkflow) void loadRunHistory();
  });
  orvantaDesktop.onLocalProjectFilesChanged(applyLocalProjectFilesChanged);
  orvantaDesktop.onLocalWorkspaceFolderFileChanged(applyLocalWorkspaceFolderFileChanged);
  followListedRuns();
  followDisabledTools();
  startConversationQueues();
  stopPublishingWithOwner();
}
