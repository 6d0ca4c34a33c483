import { hydrateLocalDesktopState, startConversationQueues } from "./conversations/index.ts";
import { loadWorkflows, selectWorkflow } from "./projects/index.ts";
import { useDesktopStore } from "./record/index.ts";
import { enqueueLocalRuntimeEvent, loadRunHistory } from "./runs/index.ts";

/** Called once for each page. The project that changed last is the one that its user works on. */
export async function startDesktopStore(): Promise<void> {
  const { orvantaDesktop } = window;
  orvantaDesktop.onLocalProjectRuntimeEvent(enqueueLocalRuntimeEvent);
  orvantaDesktop.onLocalWorkflowSchedulesChanged(({ workflowId }) => {
    if (workflowId === useDesktopStore.getState().selectedWorkflow) void loadRunHistory();
  });
  startConversationQueues();
  await Promise.all([hydrateLocalDesktopState(), loadWorkflows()]);
  const { localProjects, selectedWorkflow } = useDesktopStore.getState();
  if (localProjects[0] && !selectedWorkflow) await selectWorkflow(localProjects[0].id);
}
