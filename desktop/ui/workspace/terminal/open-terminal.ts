/**
 * The terminal of what is open. It outlives its view: whoever looks at another one, or at the settings, comes
 * back to the same shell.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { create } from "zustand";
import { useDesktopStore } from "../../store/index.ts";
import { findTerminalPlace } from "./terminal-place.ts";
import { Terminal, type TerminalState } from "./terminal.ts";

export const useTerminal = create<TerminalState>(() => ({
  status: "connecting",
  message: "",
  hasSelection: false,
  copyState: "idle",
}));

let terminal: Terminal | undefined;
let viewport: HTMLElement | undefined;

/** Shows it, and starts it where there is none. The answered function takes it out of sight. */
export function showTerminal(element: HTMLElement): () => void {
  viewport = element;
  if (terminal) terminal.show(element);
  else startTerminal(element);
  const observer = new ResizeObserver(() => terminal?.fit());
  observer.observe(element);
  // Whoever presses the tab of the terminal that they look at wants to type in it.
  const tab = document.getElementById("workspace-activity-terminal");
  const focusTerminal = () => terminal?.focus();
  tab?.addEventListener("click", focusTerminal);
  return () => {
    tab?.removeEventListener("click", focusTerminal);
    observer.disconnect();
    terminal?.hide();
    viewport = undefined;
  };
}

export function restartTerminal(): void {
  endTerminal();
  if (viewport) startTerminal(viewport);
}

export async function copyTerminalSelection(): Promise<void> {
  await terminal?.copySelection();
}

function startTerminal(element: HTMLElement): void {
  const place = findTerminalPlace(useDesktopStore.getState());
  if (place) {
    terminal = new Terminal(place, element, (change) => useTerminal.setState(change));
    return;
  }
  const message = translateDesktop("noTerminalLocation");
  useTerminal.setState({ status: "unavailable", message, hasSelection: false });
}

function endTerminal(): void {
  terminal?.close();
  terminal = undefined;
}

const OWNER = ["terminalOpen", "terminalProjectId", "terminalTarget"] as const;

useDesktopStore.subscribe((state, before) => {
  if (OWNER.some((field) => state[field] !== before[field])) endTerminal();
});
