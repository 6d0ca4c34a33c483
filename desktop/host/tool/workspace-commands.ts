/** The tool's commands that work with the Orvanta Server, run with the desktop's own sign-in. */
import path from "node:path";
import { writeWorkflowFilesToFolder } from "@orvanta/shared/project-files";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { createDesktopOrvantaCliConnectionEnv } from "../configuration/index.ts";
import {
  assertLocalProjectCapability,
  listRegisteredLocalProjects,
  readWorkflowSourceFilesForTransfer,
  restorePackageId,
} from "../local-projects/index.ts";
import { createRuntimeLocaleEnv, runTool, type ToolHost } from "./run-tool.ts";
import { withTemporaryFolder } from "./temporary-folder.ts";
import type { ToolOutcome } from "./tool-process.ts";

/** The answer of the tool is one JSON envelope on standard output. */
export type OrvantaCliResult = ToolOutcome;

export interface WorkspaceCommandOptions {
  /** By which `cancelOrvantaCli` ends its process. */
  requestId?: string;
  /** In which the command speaks; else it is that of the system. */
  runtimeLocale?: string;
}

/** Runs `orvanta workspace` with the given arguments. */
export function runOrvantaCli(
  { options, toolRequests }: ToolHost,
  args: readonly string[],
  cwd?: string,
  { requestId, runtimeLocale }: WorkspaceCommandOptions = {},
): Promise<OrvantaCliResult> {
  const { isPackaged, appPath, userDataDirectory, config } = options;
  return toolRequests.run(requestId, async (request) => {
    request.hasProcess = true;
    const outcome = await runTool(options, ["workspace", ...args.map(String)], {
      cwd: path.resolve(cwd || (isPackaged ? userDataDirectory : appPath)),
      env: {
        ...createDesktopOrvantaCliConnectionEnv(config),
        WORKFLOW_WORKSPACE_PACKS_DIR: path.join(userDataDirectory, "workflow-packs"),
        ...(runtimeLocale !== undefined && createRuntimeLocaleEnv(runtimeLocale)),
      },
      signal: request.signal,
    });
    if (!outcome.cancelled) return outcome;
    return { ...outcome, stderr: `${outcome.stderr}\nUpload cancelled.` };
  });
}

/** Uploads files that the page holds. */
export function uploadWorkflowFilesWithCli(
  host: ToolHost,
  workflowName: string,
  files: readonly WorkflowSourceFile[],
  { create, ...options }: WorkspaceCommandOptions & { create?: boolean } = {},
): Promise<OrvantaCliResult> {
  const name = workflowName.replace(/[^a-zA-Z0-9_-]+/g, "-").slice(0, 48) || "workflow";
  return withTemporaryFolder(`orvanta-upload-${name}-`, async (folder) => {
    await writeWorkflowFilesToFolder(folder, files, { withGitFiles: true });
    const args = ["upload", workflowName, "--path", folder, ...(create ? ["--create"] : [])];
    return runOrvantaCli(host, args, folder, options);
  });
}

/** Downloads a project from the server; without success there are no files. */
export function downloadWorkflowFilesWithCli(
  host: ToolHost,
  workflowName: string,
  target: string,
  runtimeLocale?: string,
): Promise<OrvantaCliResult & { files: WorkflowSourceFile[] }> {
  return withTemporaryFolder("orvanta-download-", async (parent) => {
    // A release is only written to a folder that does not exist yet.
    const folder = path.join(parent, "project");
    const args = ["download", workflowName, "--target", target, "--path", folder];
    const result = await runOrvantaCli(host, args, parent, { runtimeLocale });
    const files = result.exitCode === 0 ? await readWorkflowSourceFilesForTransfer(folder) : [];
    return { ...result, files };
  });
}

/**
 * Refuses to send a project that isn't the user's own, named by its id or by its folder. Others are sent with
 * the id under which they are known here.
 */
export async function assertOrvantaCliPublishCapabilities(
  args: readonly string[],
  cwd?: string,
): Promise<void> {
  const [command, projectId] = args;
  if (command !== "upload" && command !== "publish") return;
  const source = readOrvantaCliOption(args, "--path") ?? cwd;
  const folderPath = source && path.resolve(source);
  for (const project of await listRegisteredLocalProjects()) {
    const isInFolder = !project.isDisplaced && path.resolve(project.folderPath) === folderPath;
    if (project.id === projectId || isInFolder) {
      assertLocalProjectCapability(project, "publish");
      await restorePackageId(project);
    }
  }
}

/** The argument behind the option, unless that is an option itself. */
function readOrvantaCliOption(args: readonly string[], option: string): string | undefined {
  const index = args.indexOf(option);
  const value = index < 0 ? undefined : args[index + 1];
  return value?.startsWith("--") ? undefined : value;
}
