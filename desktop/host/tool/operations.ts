import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { ParamResolveAnswer, ParamResolveRequest } from "./resolve-params.ts";
import type { LocalStructureInspectionResult } from "./structure.ts";
import type { OrvantaCliResult, WorkspaceCommandOptions } from "./workspace-commands.ts";

/** What the command-line tool does for a page. */
export interface ToolOperations {
  /** Asks the project's own code what the parameter form shows. It never fails. */
  resolveLocalProjectParams(
    projectId: string,
    request: ParamResolveRequest,
    runtimeLocale?: string,
    /** By which `cancelOrvantaCli` ends its process. */
    requestId?: string,
  ): Promise<ParamResolveAnswer>;
  /** Reads what a project consists of, from the given unsaved files when there are any. */
  inspectLocalProjectStructure(
    projectId: string,
    files?: WorkflowSourceFile[],
  ): Promise<LocalStructureInspectionResult>;

  /** Runs a command of `orvanta workspace`. */
  runOrvantaCli(
    args: string[],
    cwd?: string,
    options?: WorkspaceCommandOptions,
  ): Promise<OrvantaCliResult>;
  /** Cancels a run, a command or a question to a resolver by the id that its request was given. */
  cancelOrvantaCli(requestId: string): Promise<{ cancelled: boolean }>;
  uploadWorkflowFilesWithCli(
    workflowName: string,
    files: WorkflowSourceFile[],
    options?: WorkspaceCommandOptions & { create?: boolean },
  ): Promise<OrvantaCliResult>;
  downloadWorkflowFilesWithCli(
    workflowName: string,
    target: string,
    runtimeLocale?: string,
  ): Promise<OrvantaCliResult & { files: WorkflowSourceFile[] }>;
}
