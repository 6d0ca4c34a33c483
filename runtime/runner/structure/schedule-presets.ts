/*
 * Takes the `orvanta.schedulePresets` value from a project's package.json, parses it for the
 * project type, then checks each preset against the entrypoints the caller passes in. Reading
 * comes first and reports its own errors. Failures in parsing or checking are rewrapped under one
 * common prefix, and both kinds surface as `input_validation`.
 */
import { readFileSync } from "node:fs";
import path from "node:path";
import { isRecord, parseJsonFile } from "@orvanta/shared/json";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import {
  parseWorkflowSchedulePresets,
  validateWorkflowScheduleParamValues,
  type WorkflowSchedulePreset,
} from "@orvanta/shared/schedules";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { readPublicErrorMessage, WorkflowError } from "../../base/errors/index.ts";

/** The schedules that a project suggests, checked against the entrypoints that they would run. */
export function readWorkflowSchedulePresets(
  workflowDir: string,
  projectType: WorkflowProjectType,
  entrypoints: { id: string; params?: WorkflowParamDefinition[] }[],
): WorkflowSchedulePreset[] {
  // Kept outside the try so that a package.json error keeps its own message, without the preset
  // prefix.
  const value = readSchedulePresetValue(workflowDir);
  try {
    const presets = parseWorkflowSchedulePresets(value, projectType);
    for (const { id, entrypointId, paramValues } of presets) {
      const field = `orvanta.schedulePresets entry "${id}"`;
      const entrypoint = entrypoints.find((candidate) => candidate.id === entrypointId);
      // A plain Error is enough, as the catch below turns it into a WorkflowError. The first bad
      // preset ends the loop.
      if (!entrypoint) throw new Error(`${field} references unknown entrypoint "${entrypointId}".`);
      validateWorkflowScheduleParamValues(
        paramValues,
        entrypoint.params ?? [],
        `${field}.paramValues`,
      );
    }
    return presets;
  } catch (error) {
    throw new WorkflowError({
      type: "input_validation",
      message: `Project schedule preset validation failed: ${readPublicErrorMessage(error)}`,
      metadata: { projectType },
    });
  }
}

function readSchedulePresetValue(workflowDir: string): unknown {
  const packageJson = readPackageJson(workflowDir);
  // Only an absent `orvanta` counts as "no presets"; an explicit null passes this check and
  // reaches the throw below.
  if (!isRecord(packageJson) || packageJson.orvanta === undefined) return undefined;
  if (isRecord(packageJson.orvanta)) return packageJson.orvanta.schedulePresets;
  throw new WorkflowError({
    type: "input_validation",
    message: "Project package.json orvanta must be an object.",
  });
}

function readPackageJson(workflowDir: string): unknown {
  try {
    return parseJsonFile(readFileSync(path.join(workflowDir, "package.json"), "utf8"));
  } catch {
    // Covers the read as well as the parse, so a missing package.json ends here too.
    throw new WorkflowError({
      type: "input_validation",
      message: "Project package.json is invalid JSON.",
      metadata: { workflowDir },
    });
  }
}
