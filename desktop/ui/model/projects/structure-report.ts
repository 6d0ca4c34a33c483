/**
 * What the views ask of a project's structure. They hold the report itself or the record that carries it
 * under `structure`, from this machine or from a server; anything else has nothing to tell.
 */
import { isRecord } from "@orvanta/shared/json";
import type { WorkflowProjectStructure } from "orvanta";
import { findOpenProject } from "./summaries.ts";
import type { ProjectSummary } from "./types.ts";

type Entrypoint = NonNullable<WorkflowProjectStructure["entrypoints"]>[number];

export function readStructureReport(value: unknown): WorkflowProjectStructure | undefined {
  if (!isRecord(value)) return undefined;
  if (isRecord(value.structure)) return value.structure as unknown as WorkflowProjectStructure;
  const isReport =
    isRecord(value.definitions) &&
    (isRecord(value.execution) ||
      Array.isArray(value.entrypoints) ||
      value.projectType === "kanban");
  return isReport ? (value as unknown as WorkflowProjectStructure) : undefined;
}

/** Reports of older servers have no project type; there, only conversations have no entrypoints. */
export function isConversationStructureEnabled(value: unknown): boolean {
  const report = readStructureReport(value);
  if (!report) return false;
  const { projectType, entrypoints } = report;
  if (projectType === "workflow" || projectType === "kanban") return false;
  return projectType === "conversation" || !Array.isArray(entrypoints);
}

/** Whether users talk with the open project. Until its structure is read, its package tells. */
export function isConversationOpen(state: {
  structure: unknown;
  workflows: ProjectSummary[];
  selectedWorkflow: string;
}): boolean {
  if (state.structure) return isConversationStructureEnabled(state.structure);
  return findOpenProject(state)?.projectType === "conversation";
}

export function readWorkflowStructureParams(value: unknown): WorkflowProjectStructure["params"] {
  return readStructureReport(value)?.params;
}

const NO_ENTRYPOINTS: Entrypoint[] = [];

/** The same list for the same report, so that a view can subscribe to it. */
export function readWorkflowStructureEntrypoints(value: unknown): Entrypoint[] {
  const entrypoints = readStructureReport(value)?.entrypoints;
  return Array.isArray(entrypoints) && entrypoints.every(isRecord) ? entrypoints : NO_ENTRYPOINTS;
}

/** The id of the entrypoint that runs unless the user chooses another one. */
export function readWorkflowStructureDefaultEntrypoint(value: unknown): string | undefined {
  const entrypoints = readWorkflowStructureEntrypoints(value);
  const defaultId = readStructureReport(value)?.defaultEntrypoint;
  return entrypoints.some(({ id }) => id === defaultId) ? defaultId : entrypoints[0]?.id;
}

export function readWorkflowStructureEntrypoint(
  value: unknown,
  entrypointId = readWorkflowStructureDefaultEntrypoint(value),
): Entrypoint | undefined {
  return readWorkflowStructureEntrypoints(value).find(({ id }) => id === entrypointId);
}

/** Whether a run of the entrypoint shows how many tokens it used. */
export function isTokenUsageStructureDisplayEnabled(
  value: unknown,
  entrypointId?: string,
): boolean {
  const tokenUsage =
    readWorkflowStructureEntrypoint(value, entrypointId)?.tokenUsage ??
    readStructureReport(value)?.tokenUsage;
  return tokenUsage?.enabled === true && (tokenUsage.display ?? true) === true;
}
