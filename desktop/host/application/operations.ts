export interface DesktopLoginItemState {
  /** Whether the system starts the application at login. */
  enabled: boolean;
  backgroundArgument: string;
}

/** The application itself. */
export interface ApplicationOperations {
  getDesktopVersion(): Promise<string>;
  getDesktopLoginItem(): Promise<DesktopLoginItemState>;
  setDesktopLoginItem(enabled: boolean): Promise<DesktopLoginItemState>;
  /** Keeps what is half written in the page, in its own form, for the next one: in memory, until the application ends. */
  keepDrafts(drafts: string): Promise<void>;
  /** Empty for the first page. */
  readDrafts(): Promise<string>;
  /** Follows `onQuitRequested`: false while the user is asked something first, true as soon as all may end. */
  answerQuitRequest(mayQuit: boolean): Promise<void>;
  /** The user, who was asked, stays. */
  dropQuitRequest(): Promise<void>;
}

export interface ApplicationEvents {
  /** The user wants to quit. A page that doesn't answer soon isn't waited for. */
  onQuitRequested: Record<string, never>;
}
