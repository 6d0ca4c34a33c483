import { create } from "zustand";
import type { LocalProjectSummary } from "../../host/local-projects/types.ts";
import { translateOrvantaError } from "@orvanta/shared/i18n";
import type { WorkflowConversations } from "../model/conversations/index.ts";
import type { WorkflowStructureResult } from "../model/projects/index.ts";
import type { LocalRunRecord, ShownRunsState } from "../model/runs/index.ts";

/** What the last action has to show. */
export type DesktopOutput =
  | { type: "empty" }
  | { type: "error"; errCode: number; errMessage: string }
  | { type: "run"; result: LocalRunRecord };

/** Everything that more than one view shows. Only the functions of this folder change it. */
export interface DesktopState extends ShownRunsState {
  localProjects: LocalProjectSummary[];
  /** Whether the list above has been read; until then nobody knows that it is empty. */
  localProjectsHydrated: boolean;
  /** Of the selected project, like the fields below. */
  structure: WorkflowStructureResult | null;
  structureLoading: boolean;
  structureError: string;
  historyLoading: boolean;
  /** The status of the selected run, or "idle". */
  runOutputStatus: string;
  output: DesktopOutput;
  /** Whether the conversations below are those that the host has stored. */
  localDesktopStateHydrated: boolean;
  workflowConversations: WorkflowConversations;
  /** What the user has typed for each entrypoint, under the key of its scope. */
  workflowEntrypointArgsText: Record<string, string>;
}

export const useDesktopStore = create<DesktopState>()(() => ({
  localProjects: [],
  localProjectsHydrated: false,
  selectedWorkflow: "",
  structure: null,
  structureLoading: false,
  structureError: "",
  runHistory: [],
  historyLoading: false,
  localRunRecords: {},
  selectedRun: null,
  runOutputStatus: "idle",
  output: { type: "empty" },
  localDesktopStateHydrated: false,
  workflowConversations: {},
  workflowEntrypointArgsText: {},
}));

export function showError(error: unknown): void {
  const errMessage = translateOrvantaError(error);
  useDesktopStore.setState({ output: { type: "error", errCode: -1, errMessage } });
}

export function dismissError(): void {
  useDesktopStore.setState({ output: { type: "empty" } });
}
