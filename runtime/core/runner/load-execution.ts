/*
 * Takes a project from its place on disk to an execution that can run: it prepares the process,
 * imports the entry module and resolves the definition and the execution from what that module
 * exports.
 */
import path from "node:path";
import { pathToFileURL } from "node:url";
import {
  resolveExecutorDefinition,
  resolveExecutorExecution,
  type ResolvedExecutorDefinition,
  type ResolvedWorkflowExecution,
} from "../executor/index.ts";
import { loadWorkflowEnv } from "../run/index.ts";
import { installWorkflowRuntimeGlobal } from "../workflow-object/index.ts";
import type { WorkflowLocation } from "./location.ts";
import { registerTypeScriptModules } from "./typescript-modules.ts";

export interface LoadedWorkflowExecution extends ResolvedWorkflowExecution {
  definition: ResolvedExecutorDefinition;
}

/** Imports a project's entry module, which runs the project's top-level code, and picks an execution. */
export async function loadWorkflowExecution(
  { workflowDir, modulePath }: WorkflowLocation,
  workflowName: string,
  entrypointId: string | undefined,
): Promise<LoadedWorkflowExecution> {
  // The project's top-level code runs during the import and may already read `process.env` or the
  // runtime global, so both must be in place before it.
  loadWorkflowEnv(path.join(workflowDir, ".env"));
  installWorkflowRuntimeGlobal();
  registerTypeScriptModules();
  const module = (await import(pathToFileURL(modulePath).href)) as Record<string, unknown>;
  const definition = resolveExecutorDefinition(module, workflowName);
  return { definition, ...resolveExecutorExecution(definition, entrypointId, workflowName) };
}
