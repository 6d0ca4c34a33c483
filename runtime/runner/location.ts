import { existsSync } from "node:fs";
import path from "node:path";
import { readTrimmedString } from "@orvanta/shared/json";
import { WorkflowError } from "../base/errors/index.ts";
import { readPackageJson } from "./package-json.ts";

export interface WorkflowLocation {
  workflowDir: string;
  modulePath: string;
}

/** Finds a workflow of the workspace that the working directory holds. */
export function resolveWorkflowLocation(cwd: string, workflowName: string): WorkflowLocation {
  const folder = path.join("workspace", "workflow", workflowName);
  return locate(workflowName, path.resolve(cwd, folder), [
    path.resolve(cwd, "dist", folder, "index.js"),
  ]);
}

/** The same for a project folder named directly. */
export function resolveLocalWorkflowLocation(
  workflowDir: string,
  workflowName: string,
): WorkflowLocation {
  return locate(workflowName, path.resolve(workflowDir));
}

function locate(
  workflowName: string,
  workflowDir: string,
  otherBuilds: string[] = [],
): WorkflowLocation {
  const modulePath = resolveWorkflowModulePath(workflowDir, otherBuilds);
  if (existsSync(modulePath)) return { workflowDir, modulePath };
  throw new WorkflowError({
    type: "input_validation",
    message: `Workflow "${workflowName}" does not exist.`,
    metadata: { workflow: workflowName, modulePath },
  });
}

/** A built library prefers built projects; their sources must be there all the same. */
function resolveWorkflowModulePath(workflowDir: string, otherBuilds: string[]): string {
  const source = path.join(workflowDir, "index.ts");
  if (!isRunningFromBuild() || !existsSync(source)) return source;
  return [path.join(workflowDir, "dist", "index.js"), ...otherBuilds].find(existsSync) ?? source;
}

function isRunningFromBuild(): boolean {
  return import.meta.dirname.split(path.sep).includes("dist");
}

/**
 * The name under which a project folder runs. Boards read a project's stored values under its
 * package id, so the id comes first.
 */
export function readLocalWorkflowName(workflowDir: string): string {
  return (
    readTrimmedString(readPackageJson(workflowDir)?.id) ?? path.basename(path.resolve(workflowDir))
  );
}
