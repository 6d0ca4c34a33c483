/*
 * Binds the tool's functions to one host, so that a page passes only the arguments of an
 * operation. An entry forwards them as they come, except that an inspection first turns the
 * project's id into its summary and a command is checked before it starts.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import { readLocalProjectSummary } from "../local-projects/index.ts";
import type { ToolOperations } from "./operations.ts";
import { resolveLocalProjectParams } from "./resolve-params.ts";
import type { ToolHost } from "./run-tool.ts";
import { inspectLocalProjectStructure } from "./structure.ts";
import {
  assertOrvantaCliPublishCapabilities,
  downloadWorkflowFilesWithCli,
  runOrvantaCli,
  uploadWorkflowFilesWithCli,
} from "./workspace-commands.ts";

/** What a page asks about a project before it runs, and the commands of the tool. */
export function createToolHandlers(host: ToolHost): RoomHandlers<ToolOperations> {
  return {
    resolveLocalProjectParams: (...request) => resolveLocalProjectParams(host, ...request),
    inspectLocalProjectStructure: async (projectId, files) =>
      inspectLocalProjectStructure(host, await readLocalProjectSummary(projectId), files),
    async runOrvantaCli(args, cwd, options) {
      // When this rejects, `runOrvantaCli` is not reached: no request is opened under the id and
      // no process starts.
      await assertOrvantaCliPublishCapabilities(args, cwd);
      return runOrvantaCli(host, args, cwd, options);
    },
    cancelOrvantaCli: (requestId) => host.toolRequests.cancelOrvantaCli(requestId),
    uploadWorkflowFilesWithCli: (...upload) => uploadWorkflowFilesWithCli(host, ...upload),
    downloadWorkflowFilesWithCli: (...download) => downloadWorkflowFilesWithCli(host, ...download),
  };
}
