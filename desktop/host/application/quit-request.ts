import type { DesktopShell, ShellWindow } from "../../shell/index.ts";
import type { MainWindow } from "./main-window.ts";

/** A page that has said nothing for so long hangs, and what it holds is lost anyway. */
const PAGE_PATIENCE_MS = 5000;

/** How the application ends as the user wishes: the page first asks about what they have not saved. */
export class QuitRequest {
  readonly #shell: Pick<DesktopShell, "quit">;
  readonly #window: MainWindow;
  #timer: NodeJS.Timeout | undefined;
  /** The one whose page was asked, unless the user has decided to stay. */
  #askedWindow: ShellWindow | undefined;
  #lastStep: (() => void) | undefined;

  constructor({ shell, window }: { shell: Pick<DesktopShell, "quit">; window: MainWindow }) {
    this.#shell = shell;
    this.#window = window;
  }

  /** The last step is taken only when the application ends for this request. */
  make(lastStep?: () => void): void {
    this.#lastStep = lastStep;
    const window = this.#window.current;
    if (!window) {
      this.#quit();
      return;
    }
    this.#askedWindow = window;
    this.#timer ??= setTimeout(() => this.#quit(), PAGE_PATIENCE_MS);
    // A page that is still on its way would not hear it.
    window.loaded.then(
      () => window.send("onQuitRequested", {}),
      () => this.#quit(),
    );
  }

  answer(mayQuit: boolean): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (mayQuit) this.#quit();
    else this.#window.show();
  }

  drop(): void {
    this.#askedWindow = undefined;
  }

  /** Ctrl+C, or the system, asks as the tray does. Whoever insists before there is an answer gets the end. */
  obeySignal(): void {
    if (this.#window.current === this.#askedWindow) this.#quit();
    else this.make();
  }

  #quit(): void {
    this.#lastStep?.();
    this.#lastStep = undefined;
    void this.#shell.quit();
  }
}
