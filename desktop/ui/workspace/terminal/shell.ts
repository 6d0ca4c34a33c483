/** A shell that runs somewhere, and what it tells the terminal that shows it. */
export interface Shell {
  /** Dropped while there is nobody to read it. */
  write(input: string): void;
  resize(size: TerminalSize): void;
  /** Its listener hears no more of it. */
  close(): void;
}

export interface TerminalSize {
  columns: number;
  rows: number;
}

export interface ShellListener {
  /** `earlierOutput` is what it has printed for another screen. */
  onReady(session: { shell: string; cwd: string; earlierOutput?: string }): void;
  /** Settles when the text is on the screen. */
  onOutput(text: string): Promise<void>;
  onExit(end: { exitCode: number; signal?: number | string }): void;
  /** The way to it has ended, and nobody knows how the shell did. */
  onLost(message: string): void;
  onFailure(message: string): void;
}
