/**
 * What the application asks of the operating system.
 *
 * The host reaches windows, tray, clipboard and the rest only through these records, so that it
 * runs the same over a real desktop and over the scripted shell of the tests.
 */
export interface DesktopShell {
  /** The name that the system shows: window title, tray, login item. */
  readonly name: string;
  readonly directories: ShellDirectories;
  /** The user's languages, most preferred first, as tags such as "zh-CN". */
  readonly preferredLanguages: readonly string[];
  readonly clipboard: ShellClipboard;
  readonly loginItem: ShellLoginItem;
  /** Every window that is open. */
  readonly windows: readonly ShellWindow[];

  /**
   * Claims the user-data directory for this process. False when another instance owns it; that
   * instance then hears `second-instance`. One that is quitting is waited for; fails when it doesn't end.
   */
  claimInstance(userDataDirectory: string): Promise<boolean>;
  /** Since when an instance owns the user-data directory, in milliseconds since 1970, while one does. */
  readOwnedSince(userDataDirectory: string): number | undefined;
  /** Settles when windows can be created; fails when the machine has nothing to show them with. */
  ready(): Promise<void>;
  createWindow(options: ShellWindowOptions): ShellWindow;
  /** Answers the requests that pages and their frames send to addresses of a scheme of our own. */
  handleScheme(scheme: string, handler: ShellRequestHandler): void;
  /** The address under which a page reaches `scheme://host/path`. */
  schemeAddress(url: string): string;
  /** None where the machine has no tray or the icon can't be shown. */
  createTray(options: ShellTrayOptions): ShellTray | undefined;

  pickDirectory(options: DirectoryPickerOptions): Promise<string | undefined>;
  /** The chosen files; none when the user closed the picker. */
  pickFiles(options: FilePickerOptions): Promise<string[]>;
  /** Opens a folder in the file manager; fails with the system's message. */
  openDirectory(directory: string): Promise<void>;
  /** Hands an http, https or mailto address to the system's handler; refuses every other scheme. */
  openExternally(address: string): boolean;

  /**
   * Gets ready to replace this application by a newer build, and answers what does it: to be called right
   * before the process ends. Fails when the newer one isn't signed by whom this one is signed by.
   */
  prepareReplacement(replacement: ShellReplacement): Promise<() => void>;

  on<Event extends keyof ShellEvents>(event: Event, listener: ShellEvents[Event]): () => void;
  /** What has to be done before the process ends. It runs once, however often a quit is asked for. */
  beforeQuit(shutdown: () => Promise<void>): void;
  /** The one way out: runs the shutdown, closes windows and tray, gives the instance free, exits. */
  quit(exitCode?: number): Promise<void>;
}

export interface ShellReplacement {
  /** What is replaced: an application bundle on macOS, the program itself on Windows. */
  application: string;
  /** Holds the newer build: a zip file with a bundle on macOS, an installer on Windows. */
  packageFile: string;
}

export interface ShellDirectories {
  home: string;
  documents: string;
  /** Where the platform keeps the settings of applications. */
  appData: string;
}

export interface ShellEvents {
  "second-instance": () => void;
  "all-windows-closed": () => void;
  /** The user called the application without a window (macOS dock). */
  activate: () => void;
  /**
   * Ctrl+C, or the system, wants the application to end. Whoever listens ends it, and may ask the user first;
   * otherwise it ends at once.
   */
  "quit-requested": () => void;
  /** The same where the terminal was closed from which the application was started. */
  "terminal-closed": () => void;
  suspend: () => void;
  resume: () => void;
}

export interface ShellWindowOptions {
  title: string;
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  /** Chosen by the system's theme; it stands from the first frame. */
  background: { light: string; dark: string };
  /** HTML that stands on its own, shown until the page is there; the background alone without it. */
  startPage?: string;
  /** May come later than the window, which takes its time to open. */
  page: ShellPage | Promise<ShellPage>;
}

export interface ShellPage {
  /** Answers every request to the application's own origin: the page and its files. */
  servePage: ShellRequestHandler;
  /**
   * Source of a function of a `ShellPagePort`, run in the application's page before its own
   * scripts. What it leaves on `window` is all that the page gets.
   */
  preload: string;
  /**
   * The one server that the page's scripts talk to, asked for at each of their requests. It may stand on
   * this machine or in the local network, and need not let pages of other origins in.
   */
  readServerAddress?(): string | undefined;
  /** Read by the preload function as `port.startArguments`. */
  startArguments: string[];
  operations: ShellOperationHandler;
  /** Told when the process of the page has died, before the page is asked for once more. */
  onCrashed?(): void;
}

/** Answers one call of a page. Arguments and answers are plain data; an answer may also be a `PageFile`. */
export type ShellOperationHandler = (
  operation: string,
  args: unknown[],
  window: ShellWindow,
) => unknown;

export interface ShellWindow {
  readonly isClosed: boolean;
  /** Restores the window when minimised, shows it and gives it the focus. */
  show(): Promise<void>;
  /** Sends an event to the page. Events arrive in order; without a page they are dropped. */
  send(event: string, payload: unknown): void;
  moveBy(x: number, y: number): Promise<void>;
  close(): Promise<void>;
  onClosed(listener: () => void): void;
  /** Settles when the window is there; fails when the machine can't show one. */
  readonly opened: Promise<void>;
  /** Settles when the page has been loaded. */
  readonly loaded: Promise<void>;
  /** Runs an expression in the page, for tests and screenshots of the running application. */
  evaluate(expression: string): Promise<unknown>;
  screenshot(): Promise<Buffer>;
  /** Gives the page a command of the browser's debugging protocol, for tests that press keys or resize. */
  command(method: string, params?: Record<string, unknown>): Promise<unknown>;
}

/** What the preload function gets; the page itself never sees it. */
export interface ShellPagePort {
  readonly startArguments: readonly string[];
  call(operation: string, args: unknown[]): Promise<unknown>;
  /** Sends a message that expects no answer. */
  send(operation: string, args: unknown[]): void;
  listen(event: string, listener: (payload: any) => void): () => void;
}

export interface ShellRequest {
  method: string;
  url: string;
  headers: Record<string, string>;
}

export interface ShellResponse {
  status: number;
  headers?: Record<string, string>;
  body?: Uint8Array | string;
}

export type ShellRequestHandler = (request: ShellRequest) => ShellResponse | Promise<ShellResponse>;

export interface ShellTrayOptions {
  /** Path of a PNG file. */
  icon: string;
  /** The icon is a mask that the system tints (macOS). */
  isTemplate: boolean;
  tooltip: string;
  menu: ShellMenuEntry[];
  onClick: () => void;
}

export type ShellMenuEntry = { label: string; onClick: () => void } | "separator";

export interface ShellTray {
  /** Settles when the icon is gone. */
  destroy(): Promise<void>;
}

export interface DirectoryPickerOptions {
  title: string;
  buttonLabel?: string;
  startDirectory?: string;
}

export interface FilePickerOptions {
  title: string;
  filters: { name: string; extensions: string[] }[];
}

export interface ShellClipboard {
  /** The formats on offer, in the names of the platform ("text/uri-list", "public.file-url"). */
  formats(): Promise<string[]>;
  readText(format: string): Promise<string>;
  /** The bitmap on the clipboard as PNG; none when there is none. */
  readImage(): Promise<Buffer | undefined>;
}

export interface ShellLoginItem {
  /** Whether the system starts this application with exactly these arguments at login. */
  isEnabled(args: string[]): Promise<boolean>;
  setEnabled(enabled: boolean, args: string[]): Promise<void>;
  /** Some systems start an application at login without what the user's shell sets; this adds it. */
  completeEnvironment(env: NodeJS.ProcessEnv): Promise<void>;
}
