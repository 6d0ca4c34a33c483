/*
 * Gathers everything that a page may ask of the host into one object, made of the groups that the
 * rooms supply and a small one for the application itself. Some groups take services out of the
 * host as soon as they are created, so the host must be fully constructed before.
 */
import { createBoardHandlers } from "../boards/index.ts";
import type { HostHandlers, RoomHandlers } from "../bridge/index.ts";
import { createBuiltinProjectHandlers } from "../builtin-projects/index.ts";
import { createConnectionHandlers } from "../configuration/index.ts";
import { DEVELOPER_ASSISTANT_HANDLERS } from "../developer-assistant/index.ts";
import { createLocalProjectHandlers, SERVER_PROJECT_HANDLERS } from "../local-projects/index.ts";
import { createProjectDataHandlers } from "../project-data/index.ts";
import { createRunFileHandlers } from "../run-files/index.ts";
import { createRunHandlers } from "../runs/index.ts";
import { createScheduleHandlers } from "../schedules/index.ts";
import { createStoredStateHandlers } from "../store/index.ts";
import { createTerminalHandlers } from "../terminals/index.ts";
import { createToolHandlers } from "../tool/index.ts";
import { createUpdateHandlers } from "../updates/index.ts";
import type { DesktopHost } from "./desktop-host.ts";
import { createLoginItemHandlers } from "./login-item.ts";
import type { ApplicationOperations } from "./operations.ts";

/** What a page may ask of the host. Each room answers for itself. */
export function createHostHandlers(host: DesktopHost): HostHandlers {
  // On equal names the later group silently wins, so each operation's name must be unique across
  // the groups.
  return {
    ...createApplicationHandlers(host),
    ...createConnectionHandlers(host),
    ...createUpdateHandlers(host),
    ...createLocalProjectHandlers(host),
    ...SERVER_PROJECT_HANDLERS,
    ...createRunHandlers(host),
    ...createToolHandlers(host),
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

function createApplicationHandlers(host: DesktopHost): RoomHandlers<ApplicationOperations> {
  return {
    getDesktopVersion: () => host.options.buildInfo.desktopVersion,
    answerQuitRequest: (mayQuit) => host.quitRequest.answer(mayQuit),
    dropQuitRequest: () => host.quitRequest.drop(),
    keepDrafts(drafts) {
      // Kept on the host and not in the page, so the text outlives a closed window. The store also
      // searches it before it treats a file as unused.
      host.drafts = drafts;
    },
    readDrafts: () => host.drafts,
    ...createLoginItemHandlers(host),
  };
}
