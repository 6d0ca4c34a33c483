import { readStoredRecord } from "@orvanta/shared/browser-storage";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import type { ParamFormValues, ParamsDraft } from "../../model/params/index.ts";
import {
  readToolPermissionPolicies,
  type WorkflowStructureResult,
} from "../../model/projects/index.ts";
import type { LocalRunStorageReports, ShownRunsState } from "../../model/runs/index.ts";

/** The structure of the open project, its runs, and what they are started with. */
export interface RunsRecord extends ShownRunsState {
  structure: WorkflowStructureResult | null;
  structureLoading: boolean;
  structureError: string;
  historyLoading: boolean;
  /** Whether the server could not say which runs there are when it was asked last. */
  isHistoryLost: boolean;
  /** What the selected run has printed so far. */
  runOutputMarkdown: string;
  /** The status of the selected run, or "idle". */
  runOutputStatus: string;
  localRunStorageReports: LocalRunStorageReports;
  /** What the user has entered for each entrypoint, under the key of its scope. */
  entrypointDrafts: Record<string, ParamsDraft>;
  /** What the user has written into each question that is not answered yet, by a key of the question. */
  questionDrafts: Record<string, ParamFormValues>;
  /** Those that the user has left open, of one project at a time. */
  expandedEntrypoints: { scope: string; ids: string[] } | null;
  /** Of runs outside conversations, under an entrypoint's scope or a project id. */
  toolPermissionPolicies: Record<string, WorkflowToolPermissionPolicyMap>;
}

export const TOOL_PERMISSION_POLICIES_STORAGE_KEY = "orvanta:tool-permissions:v1";

export const initialRuns: Omit<RunsRecord, "selectedWorkflow" | "selectedProjectSource"> = {
  selectedRun: null,
  runHistory: [],
  localRunRecords: {},
  serverRuntimeRunMemory: {},
  structure: null,
  structureLoading: false,
  structureError: "",
  historyLoading: false,
  isHistoryLost: false,
  runOutputMarkdown: "",
  runOutputStatus: "idle",
  localRunStorageReports: {},
  entrypointDrafts: {},
  questionDrafts: {},
  expandedEntrypoints: null,
  toolPermissionPolicies: readToolPermissionPolicies(
    readStoredRecord(TOOL_PERMISSION_POLICIES_STORAGE_KEY),
  ),
};
