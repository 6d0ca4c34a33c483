import { translateDesktop } from "@orvanta/shared/i18n";
import { openLocalShell } from "./local-shell.ts";
import type { Screen } from "./screen.ts";
import { openServerShell } from "./server-shell.ts";
import type { Shell, ShellListener, TerminalSize } from "./shell.ts";
import styles from "./terminal-panel.module.css";
import type { TerminalPlace } from "./terminal-place.ts";

/** What the user is told of the terminal. */
export interface TerminalState {
  status: "connecting" | "running" | "exited" | "error" | "unavailable";
  message: string;
  hasSelection: boolean;
  copyState: "idle" | "copying" | "copied" | "error";
}

export const NEW_TERMINAL: TerminalState = {
  status: "connecting",
  message: "",
  hasSelection: false,
  copyState: "idle",
};

/** One shell on its screen, from its start to its end. Out of sight it goes on. */
export class Terminal {
  readonly place: TerminalPlace;
  readonly #element = document.createElement("div");
  readonly #onChange: () => void;
  #state = NEW_TERMINAL;
  #screen: Screen | undefined;
  #shell: Shell | undefined;
  /** What the user has typed while there was no shell yet. */
  #typedEarly = "";
  #isClosed = false;

  /** `onChange` is told whenever its state has changed. */
  constructor(place: TerminalPlace, viewport: HTMLElement, onChange: () => void) {
    this.place = place;
    this.#onChange = onChange;
    this.#element.className = styles.screen!;
    viewport.append(this.#element);
    this.#start(place).catch((error: unknown) => this.#fail((error as Error).message));
  }

  get state(): TerminalState {
    return this.#state;
  }

  /** Its screen is measured where it is shown, so one that has none yet can't go on out of sight. */
  get hasScreen(): boolean {
    return this.#screen !== undefined;
  }

  /** Brings it into sight. */
  show(viewport: HTMLElement): void {
    viewport.append(this.#element);
    this.#screen?.setInSight(true);
    requestAnimationFrame(() => this.fit());
    this.focus();
  }

  /** Later than the rail gives the focus to the tab that was chosen. */
  focus(): void {
    requestAnimationFrame(() => setTimeout(() => this.#takeFocus()));
  }

  hide(): void {
    this.#element.remove();
    this.#screen?.setInSight(false);
  }

  fit(): void {
    const size = this.#screen?.fit();
    if (size) this.#shell?.resize(size);
  }

  async copySelection(): Promise<void> {
    const text = this.#screen?.selection;
    if (!text) return;
    this.#report({ copyState: "copying" });
    const copied = navigator.clipboard.writeText(text).then(
      () => "copied" as const,
      () => "error" as const,
    );
    this.#report({ copyState: await copied });
  }

  close(): void {
    this.#isClosed = true;
    this.#shell?.close();
    this.#screen?.close();
    this.#element.remove();
  }

  #report(change: Partial<TerminalState>): void {
    if (this.#isClosed) return;
    this.#state = { ...this.#state, ...change };
    this.#onChange();
  }

  async #start(place: TerminalPlace): Promise<void> {
    this.#report({
      message:
        "target" in place
          ? translateDesktop("openingTerminal", { path: place.folderPath })
          : translateDesktop("openingServerTerminal", { id: place.serverProjectId }),
    });
    const { openScreen } = await import("./screen.ts");
    const screen = await openScreen(this.#element, {
      convertEol: !("target" in place),
      onInput: (input) => this.#write(input),
      onSelection: (hasSelection) => this.#report({ hasSelection, copyState: "idle" }),
      onCopy: () => void this.copySelection(),
    });
    if (this.#isClosed) return screen.close();
    this.#screen = screen;
    this.#takeFocus();
    // By the next frame it has its final size, in which the shell starts.
    requestAnimationFrame(() => {
      if (this.#isClosed) return;
      this.fit();
      this.#shell = openShell(place, screen.size, this.#createListener(screen));
    });
  }

  #write(input: string): void {
    if (this.#state.status === "connecting") this.#typedEarly += input;
    else this.#shell?.write(input);
  }

  #createListener(screen: Screen): ShellListener {
    return {
      onReady: ({ shell, cwd, earlierOutput }) => {
        if (earlierOutput) screen.restore(earlierOutput);
        this.#report({ status: "running", message: `${shell} · ${cwd}` });
        this.fit();
        if (this.#typedEarly) this.#shell?.write(this.#typedEarly);
        this.#takeFocus();
      },
      onOutput: (text) => screen.write(text),
      onExit: ({ exitCode: code, signal }) => {
        const message = signal
          ? translateDesktop("terminalExitedWithSignal", { code, signal })
          : translateDesktop("terminalExited", { code });
        this.#report({ status: "exited", message });
        void screen.write(`\r\n[process exited with code ${code}]\r\n`);
      },
      onLost: (message) => this.#report({ status: "exited", message }),
      onFailure: (message) => this.#fail(message),
    };
  }

  #fail(message: string): void {
    this.#report({ status: "error", message });
    void this.#screen?.write(`[terminal error] ${message}\n`.replaceAll("\n", "\r\n"));
  }

  /** Not from whoever walks along the tabs with the keys, and would type into the shell from here on. */
  #takeFocus(): void {
    if (document.activeElement?.closest("[data-walked]")) return;
    this.#screen?.focus();
  }
}

function openShell(place: TerminalPlace, size: TerminalSize, listener: ShellListener): Shell {
  return "target" in place
    ? openLocalShell(place, size, listener)
    : openServerShell(place.serverProjectId, size, listener);
}
