/*
 * Finds a workflow project's folder, inspects it and returns its structure, or throws when the
 * inspection reports violations. Both exported functions settle the name and location first and
 * then go through inspectProject, where refusal, project type and schedule presets are decided
 * alike for both. A kanban project is answered before that with an empty structure.
 */
import { readPackageProjectType } from "@orvanta/shared/kanban-project";
import { inspectWorkflowStructure, type WorkflowProjectStructure } from "../../inspection/index.ts";
import {
  readLocalWorkflowName,
  readPackageJson,
  resolveLocalWorkflowLocation,
  resolveWorkflowLocation,
  type WorkflowLocation,
} from "../index.ts";
import { assertSyntax, createRefusal } from "../refusal.ts";
import { readWorkflowSchedulePresets } from "./schedule-presets.ts";

export function inspectWorkspaceWorkflowStructure(options: {
  cwd?: string;
  workflowName: string;
}): WorkflowProjectStructure {
  const { cwd = process.cwd(), workflowName } = options;
  return inspectProject(cwd, workflowName, resolveWorkflowLocation(cwd, workflowName));
}

/** The structure of a folder's project. A board has no executor, so there is nothing to inspect. */
export function inspectLocalWorkflowStructure(options: {
  workflowDir: string;
}): WorkflowProjectStructure {
  const { workflowDir } = options;
  const workflowName = readLocalWorkflowName(workflowDir);
  if (readPackageProjectType(readPackageJson(workflowDir)) === "kanban") {
    return {
      projectType: "kanban",
      workflow: { name: workflowName, dir: workflowDir, files: [] },
      definitions: { nodes: {}, apiCalls: [], variables: {}, registry: {} },
      diagnostics: { warnings: [], violations: [] },
      execution: { kind: "sequence", children: [] },
    };
  }
  const location = resolveLocalWorkflowLocation(workflowDir, workflowName);
  // The project's own folder serves as cwd here, while the workspace variant passes the directory
  // in which it looked the name up.
  return inspectProject(location.workflowDir, workflowName, location);
}

function inspectProject(
  cwd: string,
  workflowName: string,
  { workflowDir }: WorkflowLocation,
): WorkflowProjectStructure {
  const inspection = inspectWorkflowStructure({ cwd, workflowName, workflowDir });
  const { violations } = inspection.diagnostics;
  if (violations.length > 0) {
    // Goes first because an error it throws takes the place of the refusal built from the
    // violations.
    assertSyntax(workflowName, workflowDir);
    throw createRefusal(workflowName, violations);
  }
  const { entrypoints, defaultEntrypoint } = inspection;
  const hasEntrypoints = entrypoints !== undefined || defaultEntrypoint !== undefined;
  // Only undefined counts as absent: without an inspected type, an empty entrypoints list still
  // gives "workflow", while lacking both fields gives "conversation".
  const projectType = inspection.projectType ?? (hasEntrypoints ? "workflow" : "conversation");
  const schedulePresets = readWorkflowSchedulePresets(workflowDir, projectType, entrypoints ?? []);
  // Spreading false adds nothing, so a conversation has no schedulePresets key.
  return { ...inspection, projectType, ...(projectType === "workflow" && { schedulePresets }) };
}
