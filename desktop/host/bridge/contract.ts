/**
 * What a page may ask of the host, and what the host tells it. Each room of the host says its own part in
 * its `operations.ts`, and answers it in its `handlers.ts`; here they become one contract that both sides are
 * checked against.
 */
import type { ApplicationEvents, ApplicationOperations } from "../application/operations.ts";
import type { BoardEvents, BoardOperations } from "../boards/operations.ts";
import type {
  BuiltinProjectEvents,
  BuiltinProjectOperations,
} from "../builtin-projects/operations.ts";
import type { ConnectionOperations } from "../configuration/operations.ts";
import type { DeveloperAssistantOperations } from "../developer-assistant/operations.ts";
import type { LocalProjectEvents, LocalProjectOperations } from "../local-projects/operations.ts";
import type { ServerProjectOperations } from "../local-projects/server-projects/operations.ts";
import type { ProjectDataOperations } from "../project-data/operations.ts";
import type { RunFileOperations } from "../run-files/operations.ts";
import type { RunEvents, RunOperations } from "../runs/operations.ts";
import type { ScheduleEvents, ScheduleOperations } from "../schedules/operations.ts";
import type { StoredStateOperations } from "../store/operations.ts";
import type { TerminalEvents, TerminalOperations } from "../terminals/operations.ts";
import type { ToolOperations } from "../tool/operations.ts";
import type { UpdateEvents, UpdateOperations } from "../updates/operations.ts";
import type { RoomHandlers } from "./room-handlers.ts";

/** Every operation that a page may ask of the host. */
export interface HostOperations
  extends
    ApplicationOperations,
    ConnectionOperations,
    LocalProjectOperations,
    ServerProjectOperations,
    RunOperations,
    ToolOperations,
    RunFileOperations,
    StoredStateOperations,
    ScheduleOperations,
    ProjectDataOperations,
    BoardOperations,
    BuiltinProjectOperations,
    DeveloperAssistantOperations,
    TerminalOperations,
    UpdateOperations {}

/** What the host tells its page, by the name under which the page listens, with what comes along. */
export interface HostEvents
  extends
    ApplicationEvents,
    LocalProjectEvents,
    RunEvents,
    ScheduleEvents,
    UpdateEvents,
    BoardEvents,
    BuiltinProjectEvents,
    TerminalEvents {}

/** The names of the events, complete because the compiler says so. */
export const HOST_EVENT_NAMES = Object.keys({
  onLocalProjectRuntimeEvent: true,
  onLocalWorkflowSchedulesChanged: true,
  onLocalProjectFilesChanged: true,
  onLocalWorkspaceFolderFileChanged: true,
  onQuitRequested: true,
  onDesktopUpdateStateChanged: true,
  onBuiltinProjectStateChanged: true,
  onKanbanConfigurationStateChanged: true,
  onKanbanDataSourceRevisionChanged: true,
  onTerminalData: true,
  onTerminalExit: true,
} satisfies Record<keyof HostEvents, true>);

interface BridgeStartValues {
  /** The languages of the operating system, most preferred first. */
  systemLanguages: string[];
  /** The desktop builds that exist; null on every other system. */
  desktopPlatform: "macos" | "windows" | null;
  platform: NodeJS.Platform;
}

type BridgeSubscriptions = {
  /** Returns the function that ends this subscription alone. */
  [Event in keyof HostEvents]: (callback: (payload: HostEvents[Event]) => void) => () => void;
};

/** The page's only way to the host: `window.orvantaDesktop`. */
export interface DesktopBridge extends BridgeStartValues, HostOperations, BridgeSubscriptions {
  /** Moves the window while the user drags a title bar of the page's own. */
  moveWindowBy(x: number, y: number): void;
}

/** The host's side of each operation. */
export type HostHandlers = RoomHandlers<HostOperations>;
