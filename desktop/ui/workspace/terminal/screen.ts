/** The widget that draws a terminal. It is loaded with the first one. */
import { translateDesktop } from "@orvanta/shared/i18n";
import "@xterm/xterm/css/xterm.css";
import { FitAddon } from "@xterm/addon-fit";
import { Unicode11Addon } from "@xterm/addon-unicode11";
import { Terminal } from "@xterm/xterm";
import { isLetterKey, releaseTab } from "../../kit/focus/index.ts";
import { followTheme, readTerminalColours } from "./colours.ts";
import type { TerminalSize } from "./shell.ts";

/** Left free below the last row. */
const TERMINAL_BOTTOM_SAFE_ROWS = 1;
const FEWEST_ROWS = 2;
const BLINKING_MS = 5000;

export interface ScreenOptions {
  /** Begins each line at the left, as text needs that has no terminal behind it. */
  convertEol: boolean;
  /** What the user types or pastes. */
  onInput(input: string): void;
  onSelection(hasSelection: boolean): void;
  onCopy(): void;
}

export interface Screen {
  readonly size: TerminalSize;
  readonly selection: string;
  /** Takes the room that its element has; nothing while that is out of sight. */
  fit(): TerminalSize | undefined;
  focus(): void;
  /** Settles when the text is drawn. */
  write(text: string): Promise<void>;
  /** Draws what another screen has shown, and has answered where the text asks something of the terminal. */
  restore(text: string): void;
  /** Out of sight, the widget would keep for screen readers all that a line without end says. */
  setInSight(isInSight: boolean): void;
  close(): void;
}

export async function openScreen(
  element: HTMLElement,
  { convertEol, ...listener }: ScreenOptions,
): Promise<Screen> {
  const { fontFamily } = getComputedStyle(element);
  const fontSize = 12.5;
  // The widget measures each sign once, so its face has to be there. Frames and other alphabets have their own.
  await document.fonts.load(`${fontSize}px ${fontFamily}`, "m│łλж");
  Terminal.strings.tooMuchOutput = translateDesktop("terminalTooMuchOutput");
  const widget = new Terminal({
    // Its versions of Unicode are still a proposal.
    allowProposedApi: true,
    cols: 100,
    rows: 24,
    convertEol,
    cursorStyle: "block",
    fontFamily,
    fontSize,
    lineHeight: 1.25,
    linkHandler: {
      activate: (_event, address) => void window.open(address, "_blank", "noopener,noreferrer"),
    },
    // Programs choose their colours for a dark terminal.
    minimumContrastRatio: 4.5,
    screenReaderMode: true,
    scrollback: 3000,
    theme: readTerminalColours(),
  });
  const fitting = new FitAddon();
  widget.loadAddon(fitting);
  // Emoji are two columns wide, as shells and programs count them.
  widget.loadAddon(new Unicode11Addon());
  widget.unicode.activeVersion = "11";
  widget.open(element);
  widget.textarea!.ariaLabel = translateDesktop("terminal");
  releaseTab(widget.element!, widget.textarea!);
  const noteKey = takeTextWithoutKeys(widget);
  widget.attachCustomKeyEventHandler((event) => {
    noteKey(event);
    if ((event.keyCode === 229 || event.key === "Dead") && !event.isComposing) {
      // An input method begins. It writes at the caret, but the widget finds only what comes after all the text.
      widget.textarea!.selectionStart = widget.textarea!.value.length;
    }
    // For screen readers the browser hears most keys as well. These would do something to the window.
    if (/^(F\d+|Page.*)$/.test(event.key)) event.preventDefault();
    if (!isTerminalCopyShortcut(event) || !widget.hasSelection()) return true;
    event.preventDefault();
    event.stopPropagation();
    listener.onCopy();
    // The next one interrupts what runs.
    if (event.ctrlKey) widget.clearSelection();
    return false;
  });
  const stopBlinking = blinkWhileTyping(widget);
  let isRestoring = false;
  widget.onData((input) => {
    // The screen's answers, which were given before, begin with Escape. What is typed meanwhile goes on.
    if (!isRestoring || !input.startsWith("\x1b")) listener.onInput(input);
  });
  widget.onSelectionChange(() => listener.onSelection(widget.hasSelection()));
  const leaveTheme = followTheme(() => (widget.options.theme = readTerminalColours()));

  const readSize = () => ({ columns: widget.cols, rows: widget.rows });
  return {
    get size() {
      return readSize();
    },
    get selection() {
      return widget.getSelection();
    },
    fit() {
      const { cols, rows } = fitting.proposeDimensions() ?? {};
      if (!cols || !rows) return undefined;
      widget.resize(cols, Math.max(FEWEST_ROWS, rows - TERMINAL_BOTTOM_SAFE_ROWS));
      return readSize();
    },
    focus: () => widget.focus(),
    write: (text) => new Promise((resolve) => widget.write(text, resolve)),
    restore(text) {
      isRestoring = true;
      widget.write(text, () => (isRestoring = false));
    },
    setInSight: (isInSight) => (widget.options.screenReaderMode = isInSight),
    close() {
      leaveTheme();
      stopBlinking();
      widget.dispose();
    },
  };
}

/** Each blink draws the window anew, which a terminal that somebody has left open is not worth. */
function blinkWhileTyping(widget: Terminal): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const blink = () => {
    clearTimeout(timer);
    widget.options.cursorBlink = true;
    timer = setTimeout(() => (widget.options.cursorBlink = false), BLINKING_MS);
  };
  widget.onKey(blink);
  widget.textarea!.addEventListener("focus", blink);
  return () => clearTimeout(timer);
}

/**
 * In its mode for screen readers the widget takes text from keys alone. Emoji, dictated words and the like come
 * without one. The answered function has to hear of every key.
 */
function takeTextWithoutKeys(widget: Terminal): (event: KeyboardEvent) => void {
  let isKeyDown = false;
  widget.textarea!.addEventListener("input", (event) => {
    const { inputType, data } = event as InputEvent;
    if (inputType === "insertText" && data && !isKeyDown) widget.input(data);
  });
  return ({ type }) => (isKeyDown = type !== "keyup");
}

function isTerminalCopyShortcut(event: KeyboardEvent): boolean {
  const isHeld = event.ctrlKey || event.metaKey;
  return event.type === "keydown" && isHeld && isLetterKey(event, "c");
}
