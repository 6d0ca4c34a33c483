import type { WorkspaceTarget } from "@orvanta/shared/developer-assistant";
import { create } from "zustand";
import { createAssistantTargetContextKey } from "../../model/conversations/index.ts";
import { setAssistantTarget, type DeveloperAssistantPanelContext } from "../../store/index.ts";

interface AssistantPanelState {
  /** What the panel shows, while there is one. */
  shown?: DeveloperAssistantPanelContext;
  /** What it showed last: for the same target it opens again at once. */
  last?: DeveloperAssistantPanelContext;
}

export const useAssistantPanel = create<AssistantPanelState>()(() => ({}));

export function showAssistantPanel(context: DeveloperAssistantPanelContext): void {
  setAssistantTarget(context.target);
  moveAssistantPanel(context);
}

/** For a target that the store knows already. */
export function moveAssistantPanel(context: DeveloperAssistantPanelContext): void {
  useAssistantPanel.setState({ shown: context, last: context });
}

export function hideAssistantPanel(): void {
  // First, because whoever hears of the other change may want to hide it, too.
  useAssistantPanel.setState({ shown: undefined });
  setAssistantTarget(undefined);
}

export function forgetLastAssistantPanel(): void {
  useAssistantPanel.setState({ last: undefined });
}

export function isSameTarget(left?: WorkspaceTarget, right?: WorkspaceTarget): boolean {
  return createAssistantTargetContextKey(left) === createAssistantTargetContextKey(right);
}
