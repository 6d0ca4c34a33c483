import { isConversationOpen } from "../model/projects/index.ts";
import { useDesktopStore } from "../store/index.ts";
import { ConversationInputTab } from "./conversation/index.ts";
import { useHistorySidebar } from "./run-shell/index.ts";
import { WorkflowRunWorkspace } from "./run/index.ts";

/** Where the open project is run: by talking to it, or from its entrypoints. */
export function ExecutionPanel() {
  const sidebar = useHistorySidebar();
  const structure = useDesktopStore((state) => state.structure?.structure);
  return useDesktopStore(isConversationOpen) ? (
    <ConversationInputTab structure={structure} sidebar={sidebar} />
  ) : (
    <WorkflowRunWorkspace sidebar={sidebar} />
  );
}
