import type { ShellPage, ShellWindow } from "../../shell/index.ts";
import {
  answerOperation,
  createPreload,
  createSystemLanguagesArgument,
  HOST_EVENT_NAMES,
  type HostHandlers,
} from "../bridge/index.ts";
import type { MainWindow } from "./main-window.ts";
import { createDevelopmentPageServer, createPageServer } from "./page-files.ts";

/** A page that dies again within this time would do so without end. */
const CRASH_PAUSE_MS = 60_000;

/** The page of the application's window, which asks the host through the handlers. */
export function createMainPage(window: MainWindow, handlers: HostHandlers): ShellPage {
  const { shell, pageFolder, pageServer } = window.options;
  const serve = pageServer ? createDevelopmentPageServer(pageServer) : createPageServer(pageFolder);
  let crashedAt = -Infinity;
  let hasCrashedAgain = false;
  return {
    onCrashed() {
      hasCrashedAgain = Date.now() - crashedAt < CRASH_PAUSE_MS;
      crashedAt = Date.now();
    },
    servePage: async (request) => {
      if (new URL(request.url).pathname === "/") {
        window.tellPageGone();
        if (hasCrashedAgain) {
          hasCrashedAgain = false;
          const { createPageEndDocument } = await import("./start-failure.ts");
          return createPageEndDocument(shell.preferredLanguages);
        }
      }
      return serve(request);
    },
    preload: createPreload({
      operations: Object.keys(handlers),
      events: HOST_EVENT_NAMES,
      platform: process.platform,
    }),
    readServerAddress: () => window.serverAddress,
    startArguments: [createSystemLanguagesArgument(shell.preferredLanguages)],
    operations(operation, args, sender) {
      if (operation === "moveWindowBy") return moveWindow(sender, args);
      return answerOperation(handlers, operation, args);
    },
  };
}

/** Follows the user who drags a title bar that the page draws itself; only macOS has such windows. */
async function moveWindow(window: ShellWindow, [delta]: unknown[]): Promise<void> {
  const { x, y } = (delta ?? {}) as { x?: unknown; y?: unknown };
  const [dx, dy] = [x, y].map((value) => (Number.isFinite(value) ? (value as number) : 0));
  if (process.platform === "darwin" && (dx || dy)) await window.moveBy(dx!, dy!);
}
