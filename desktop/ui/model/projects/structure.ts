/** The structure of a project, as the command-line tool or the server tells it. */
import { isRecord } from "@orvanta/shared/json";
import { readStructureError } from "@orvanta/shared/project-structure";
import { isWorkflowProjectType } from "@orvanta/shared/project-types";
import type { WorkflowProjectStructure } from "orvanta";
import type { WorkflowStructureResult } from "./types.ts";

export function isWorkflowStructureResult(value: unknown): value is WorkflowStructureResult {
  return (
    isRecord(value) &&
    [value.workflowId, value.workflowName, value.target, value.resolvedTarget].every(
      (text) => typeof text === "string",
    ) &&
    isRecord(value.structure)
  );
}

/** The tool's form, which does not say whose structure it is. */
export function isWorkflowStructureReportWire(value: unknown): value is WorkflowProjectStructure {
  return (
    isRecord(value) &&
    isWorkflowProjectType(value.projectType) &&
    [value.workflow, value.definitions, value.diagnostics].every(isRecord) &&
    (isRecord(value.execution) ||
      (value.projectType === "workflow" && Array.isArray(value.entrypoints)))
  );
}

export function createLocalStructureResult(
  workflowId: string,
  workflowName: string,
  structure: WorkflowProjectStructure,
): WorkflowStructureResult {
  return { workflowId, workflowName, target: "dev", resolvedTarget: "dev", structure };
}

/** Null for anything else, such as the answer of an inspection that failed. */
export function normalizeLocalWorkflowStructure(
  workflowId: string,
  workflowName: string,
  value: unknown,
): WorkflowStructureResult | null {
  if (isWorkflowStructureResult(value)) return value;
  if (!isWorkflowStructureReportWire(value)) return null;
  return createLocalStructureResult(workflowId, workflowName, value);
}

/** Why a project could not be inspected: the rules that it breaks, else what the tool says or prints. */
export function readStructureFailure(
  inspection: { structure: unknown; stdout: string; stderr: string; exitCode: number },
  fallback = `Local structure exited with ${inspection.exitCode}.`,
): string {
  const { structure, stdout, stderr } = inspection;
  return readStructureError(structure) ?? (stderr.trim() || stdout.trim() || fallback);
}
