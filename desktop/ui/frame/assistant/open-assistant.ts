/** Opens the developer assistant beside a project or folder. */
import type { WorkspaceTarget } from "@orvanta/shared/developer-assistant";
import { translateDesktop } from "@orvanta/shared/i18n";
import { createAssistantTargetContextKey } from "../../model/conversations/index.ts";
import {
  awaitStoredConversations,
  createAssistantPanelContext,
  createNewestCheck,
  findDeveloperAssistant,
  isAssistantTarget,
  readOpenTarget,
  selectConversation,
  selectWorkflow,
  selectWorkspaceFolder,
  showError,
  useDesktopStore,
  type DeveloperAssistantPanelContext,
} from "../../store/index.ts";
import { restoreAddress, settleUnsavedWork, useFrame } from "../navigation/index.ts";
import {
  forgetLastAssistantPanel,
  hideAssistantPanel,
  isSameTarget,
  showAssistantPanel,
  useAssistantPanel,
} from "./panel-state.ts";

/** Names the opening of the assistant among the others. */
export const ASSISTANT_OPENING_KEY = "developer-assistant";

/** The button of the rail: shows the assistant beside what is open, or hides it. */
export async function openDeveloperAssistant(): Promise<void> {
  const { shown, last } = useAssistantPanel.getState();
  if (shown) {
    hideAssistantPanel();
    focusButton();
    return;
  }
  const target = readOpenTarget(useDesktopStore.getState());
  if (!target) return;
  const isReady =
    last &&
    isSameTarget(last.target, target) &&
    isAssistantTarget(target) &&
    findDeveloperAssistant()?.id === last.workflowId;
  if (!isReady) return launchDeveloperAssistant(target);
  showAssistantPanel(last);
}

/** Later than the window's cover gives its focus back, and than the button can be pressed again. */
function focusButton(): void {
  setTimeout(() => document.getElementById("workspace-activity-developer-assistant")?.focus());
}

/** One that was given up doesn't come back with the next. */
const startLaunch = createNewestCheck();

/** A run of the assistant, whose conversation is to be shown. */
interface AssistantRun {
  runId?: string;
  conversationId?: string;
}

/** Installs or updates the assistant, and opens it beside its target, wherever the window is. */
export async function launchDeveloperAssistant(
  target: WorkspaceTarget,
  run: AssistantRun = {},
): Promise<void> {
  if (!isAssistantTarget(target)) {
    showError(translateDesktop("assistantLocalOnly"));
    return;
  }
  // Nothing can be asked while the window is covered.
  if (!(await settleUnsavedWork(translateDesktop("actionOpenDeveloperAssistant")))) return;
  useFrame.setState({
    projectOpening: {
      key: ASSISTANT_OPENING_KEY,
      title: translateDesktop("assistantPreparingTitle"),
      detail: translateDesktop("assistantPreparingDetail"),
    },
  });
  const isNewest = startLaunch();
  // Whoever goes elsewhere meanwhile, or cancels, no longer wants it.
  const isWanted = () =>
    isNewest() && useFrame.getState().projectOpening?.key === ASSISTANT_OPENING_KEY;
  try {
    const [context] = await Promise.all([
      createAssistantPanelContext(target),
      awaitStoredConversations(),
    ]);
    if (!isWanted()) return;
    const isOpen = await openTarget(target);
    if (!isWanted()) return;
    if (!isOpen) throw new Error(translateDesktop("assistantTargetOpenFailed"));
    useFrame.setState({ activeView: "workspace" });
    restoreAddress();
    showAssistantPanel(context);
    showConversation(context, run);
  } catch (error) {
    // The settings tell what has come of the download.
    if (!isWanted()) return;
    if (isSameTarget(useAssistantPanel.getState().last?.target, target)) forgetLastAssistantPanel();
    hideAssistantPanel();
    showError(error);
    focusButton();
  } finally {
    if (isWanted()) useFrame.setState({ projectOpening: undefined });
  }
}

/** Answers whether it is open, as it may have been before. */
function openTarget(target: WorkspaceTarget): Promise<boolean> {
  return target.kind === "project"
    ? selectWorkflow(target.projectId, "local")
    : selectWorkspaceFolder(target.folderId);
}

function showConversation(context: DeveloperAssistantPanelContext, run: AssistantRun): void {
  const { workflowId, target } = context;
  const runs = useDesktopStore.getState().localRunRecords[workflowId] ?? [];
  const { conversationId = runs.find(({ runId }) => runId === run.runId)?.conversationId } = run;
  if (!conversationId) return;
  const contextKey = createAssistantTargetContextKey(target);
  selectConversation(conversationId, { workflowId, source: "local", contextKey });
}
