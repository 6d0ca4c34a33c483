import type {
  ConnectionChange,
  ConnectionInfo,
  DesktopReleaseChannel,
} from "../configuration/index.ts";

export interface DesktopLoginItemState {
  /** Whether the system starts the application at login. */
  enabled: boolean;
  backgroundArgument: string;
}

/** Every operation that a page may ask of the host. */
export interface HostOperations {
  getConnectionInfo(): Promise<ConnectionInfo>;
  /** Connects to a server or goes on without one; what is started afterwards uses the new connection. */
  setConnectionInfo(change: ConnectionChange): Promise<ConnectionInfo>;
  setDesktopReleaseChannel(channel: DesktopReleaseChannel): Promise<never>;
  getDesktopVersion(): Promise<string>;
  getDesktopLoginItem(): Promise<DesktopLoginItemState>;
  setDesktopLoginItem(enabled: boolean): Promise<DesktopLoginItemState>;
}

/** What the host tells its page, by the name under which the page listens, with what comes along. */
export interface HostEvents {
  onLocalWorkflowSchedulesChanged: { workflowId: string };
}

/** The names of the events, complete because the compiler says so. */
export const HOST_EVENT_NAMES = Object.keys({
  onLocalWorkflowSchedulesChanged: true,
} satisfies Record<keyof HostEvents, true>);

export interface BridgeStartValues {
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

/** The host's side of each operation; an answer may be there at once. */
export type HostHandlers = {
  [Name in keyof HostOperations]: (
    ...args: Parameters<HostOperations[Name]>
  ) => Awaited<ReturnType<HostOperations[Name]>> | ReturnType<HostOperations[Name]>;
};

/**
 * How the failures of an operation travel. "plain": as the message alone. "localized": with the
 * reference to a translated message, when the failure has one. "schedule": the same, in a record that
 * tells success from failure. "kanban": as an error code with its message, for board pages.
 */
export type FailureConvention = "plain" | "localized" | "schedule" | "kanban";

/** The operations whose failures are more than a message. */
export const FAILURE_CONVENTIONS: { [Name in keyof HostOperations]?: FailureConvention } = {};
