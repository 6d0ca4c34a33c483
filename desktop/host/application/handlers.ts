import type { HostHandlers } from "../bridge/index.ts";
import { createBoardHandlers } from "./boards.ts";
import { createBuiltinProjectHandlers } from "./builtin-projects.ts";
import { createConnectionHandlers } from "./connection-handlers.ts";
import type { DesktopHost } from "./desktop-host.ts";
import { DEVELOPER_ASSISTANT_HANDLERS } from "./developer-assistant.ts";
import { createFileWatcherHandlers } from "./file-watchers.ts";
import { createScheduleHandlers } from "./local-schedules.ts";
import { createLoginItemHandlers } from "./login-item.ts";
import { createProjectDataHandlers } from "./project-data-handlers.ts";
import { createProjectHandlers, createWorkspaceFolderHandlers } from "./project-handlers.ts";
import { createRunFileHandlers, createRunHandlers } from "./run-handlers.ts";
import { createServerProjectHandlers } from "./server-project-handlers.ts";
import { createStoredStateHandlers } from "./stored-state-handlers.ts";
import { createTerminalHandlers } from "./terminals.ts";
import { createUpdateHandlers } from "./updates.ts";

/** What a page may ask of the host. */
export function createHostHandlers(host: DesktopHost): HostHandlers {
  return {
    getDesktopVersion: () => host.options.buildInfo.desktopVersion,
    answerQuitRequest: (mayQuit) => host.answerQuitRequest(mayQuit),
    ...createConnectionHandlers(host),
    ...createLoginItemHandlers(host),
    ...createUpdateHandlers(host),
    ...createProjectHandlers(host),
    ...createWorkspaceFolderHandlers(host),
    ...createFileWatcherHandlers(host),
    ...createServerProjectHandlers(),
    ...createRunHandlers(host),
    ...createRunFileHandlers(host),
    ...createStoredStateHandlers(host),
    ...createScheduleHandlers(host),
    ...createProjectDataHandlers(host),
    ...createBoardHandlers(host),
    ...createBuiltinProjectHandlers(host),
    ...DEVELOPER_ASSISTANT_HANDLERS,
    ...createTerminalHandlers(host),
  };
}
