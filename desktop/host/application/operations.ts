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
}
