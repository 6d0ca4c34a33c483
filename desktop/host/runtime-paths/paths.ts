import path from "node:path";

/** The folder of a packaged application that holds the command-line tool. */
export const WORKFLOW_RUNTIME_DIR = "workflow-runtime";

/** Where a run process finds the command-line tool, which knows everything else itself. */
export interface WorkflowRuntimePaths {
  repoRoot: string;
  cliPath: string;
  /** Modules resolve to their sources. */
  useDevelopmentConditions: boolean;
}

interface RuntimePathOptions {
  isPackaged: boolean;
  /** The application's own folder: the checkout when it runs from its sources. */
  appPath: string;
  env: NodeJS.ProcessEnv;
}

export function resolveWorkflowRuntimePaths(options: RuntimePathOptions): WorkflowRuntimePaths {
  const { isPackaged, env } = options;
  const repoRoot = path.resolve(options.appPath);
  if (isPackaged) {
    const cliPath = path.join(repoRoot, "out", WORKFLOW_RUNTIME_DIR, "cli", "dist", "index.js");
    return { repoRoot, cliPath, useDevelopmentConditions: false };
  }
  if (env["WORKFLOW_LOCAL_SOURCE_MODE"] === "1") {
    const chosen = env["WORKFLOW_LOCAL_CLI_ROOT"]?.trim();
    const cliRoot = path.resolve(chosen || path.join(repoRoot, "cli"));
    const cliPath = path.join(cliRoot, "bin", "orvanta.js");
    return { repoRoot, cliPath, useDevelopmentConditions: true };
  }
  const cliPath = path.join(repoRoot, "node_modules", "@orvanta", "cli", "out", "index.js");
  return { repoRoot, cliPath, useDevelopmentConditions: false };
}
