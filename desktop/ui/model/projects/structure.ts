/** The structure of a project, as the command-line tool or the server tells it. */
import { isRecord } from "@orvanta/shared/json";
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
  const diagnostics = isRecord(structure) ? structure.diagnostics : undefined;
  const error = isRecord(diagnostics) ? diagnostics.error : undefined;
  if (isRecord(error) && typeof error.message === "string") {
    const violations = isRecord(error.metadata) ? error.metadata.violations : undefined;
    const rules = (Array.isArray(violations) ? violations : []).filter(isRecord).map(describeRule);
    return [error.message, ...rules].join("\n");
  }
  return stderr.trim() || stdout.trim() || fallback;
}

function describeRule({ message, locations }: Record<string, unknown>): string {
  const place: unknown = Array.isArray(locations) ? locations[0] : undefined;
  return isRecord(place) ? `${place.file}:${place.line}: ${message}` : String(message);
}
