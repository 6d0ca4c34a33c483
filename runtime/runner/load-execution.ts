/*
 * Prepares the process for a project, imports its entry module and resolves the execution to run
 * from what that module exports. The preparation has to come first, because the import already
 * runs the project's top-level code.
 */
import path from "node:path";
import { pathToFileURL } from "node:url";
import { loadWorkflowEnv } from "../base/environment/index.ts";
import {
  resolveExecutorDefinition,
  resolveExecutorExecution,
  type ResolvedExecutorDefinition,
  type ResolvedWorkflowExecution,
} from "../core/executor/index.ts";
import { installWorkflowRuntimeGlobal } from "../core/workflow-object/index.ts";
import type { WorkflowLocation } from "./location.ts";
import { getLastLoadedModule, registerTypeScriptModules } from "./typescript-modules.ts";

export interface LoadedWorkflowExecution extends ResolvedWorkflowExecution {
  definition: ResolvedExecutorDefinition;
}

/** Imports a project's entry module, which runs the project's top-level code, and picks an execution. */
export async function loadWorkflowExecution(
  { workflowDir, modulePath }: WorkflowLocation,
  workflowName: string,
  entrypointId: string | undefined,
): Promise<LoadedWorkflowExecution> {
  loadWorkflowEnv(path.join(workflowDir, ".env"));
  installWorkflowRuntimeGlobal();
  registerTypeScriptModules();
  const module = await importProject(modulePath);
  const definition = resolveExecutorDefinition(module, workflowName);
  return { definition, ...resolveExecutorExecution(definition, entrypointId, workflowName) };
}

async function importProject(modulePath: string): Promise<Record<string, unknown>> {
  try {
    // `import()` expects a URL: a plain Windows path such as `C:\demo\index.ts` would be read as
    // one with the scheme `c:`.
    return await import(pathToFileURL(modulePath).href);
  } catch (error) {
    // Where the script engine refuses a whole module, it doesn't say which.
    const isNameless = error instanceof SyntaxError && /compileSourceText/.test(error.stack ?? "");
    // Other errors pass through unchanged, and so do syntax errors whose stack lacks that
    // function.
    if (!isNameless) throw error;
    // Asked before the import below, so that loading the helper can't change the answer.
    const file = getLastLoadedModule();
    const { findRefusedPlace } = await import("./refused-module.ts");
    throw new SyntaxError(`${findRefusedPlace(file)}: ${error.message}`);
  }
}
