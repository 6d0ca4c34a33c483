/**
 * What a page may ask of the host, and what the host tells it. Each room of the host says its own part in
 * its `operations.ts`; here they become one contract that both sides are checked against.
 */
import type { PageFile } from "../../shell/index.ts";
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
import type { RunOperations } from "../runs/operations.ts";
import type { LocalProjectRuntimeEvent } from "../runs/types.ts";
import type { ScheduleOperations } from "../schedules/operations.ts";
import type { StoredStateOperations } from "../store/operations.ts";
import type { TerminalEvents, TerminalOperations } from "../terminals/operations.ts";
import type { ToolOperations } from "../tool/operations.ts";
import type { UpdateEvents, UpdateOperations } from "../updates/operations.ts";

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
    UpdateEvents,
    BoardEvents,
    BuiltinProjectEvents,
    TerminalEvents {
  onLocalProjectRuntimeEvent: LocalProjectRuntimeEvent;
  onLocalWorkflowSchedulesChanged: { workflowId: string };
}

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

/** What the host answers with: where the page gets a file, it names one of the disk. */
type HostAnswer<Value> = [Value] extends [File] ? PageFile : Value;

/** The host's side of each operation; an answer may be there at once. */
export type HostHandlers = {
  [Name in keyof HostOperations]: (
    ...args: Parameters<HostOperations[Name]>
  ) => HostAnswerOrPromise<HostAnswer<Awaited<ReturnType<HostOperations[Name]>>>>;
};

type HostAnswerOrPromise<Value> = Value | Promise<Value>;
