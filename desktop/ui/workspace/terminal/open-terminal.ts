/**
 * The terminal of what is open. It outlives its view: whoever looks at another one, at the settings or at another
 * project comes back to the same shell.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { create } from "zustand";
import { closeTerminal, useDesktopStore, type DesktopState } from "../../store/index.ts";
import { findTerminalPlace, type TerminalPlace } from "./terminal-place.ts";
import { NEW_TERMINAL, Terminal, type TerminalState } from "./terminal.ts";

export const useTerminal = create<TerminalState>(() => NEW_TERMINAL);

let terminal: Terminal | undefined;
let viewport: HTMLElement | undefined;
/** Those of this machine's other projects and folders, by path: ids may change. */
const others = new Map<string, Terminal>();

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
    if (terminal?.hasScreen) terminal.hide();
    else endTerminal();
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

export function endOpenTerminal(): void {
  endTerminal();
  closeTerminal();
}

function startTerminal(element: HTMLElement): void {
  const place = findTerminalPlace(useDesktopStore.getState());
  if (!place) {
    const message = translateDesktop("noTerminalLocation");
    useTerminal.setState({ status: "unavailable", message, hasSelection: false });
    return;
  }
  terminal = takeFormerTerminal(place);
  if (terminal) terminal.show(element);
  else terminal = new Terminal(place, element, tellState);
  tellState();
}

function tellState(): void {
  if (terminal) useTerminal.setState(terminal.state);
}

function endTerminal(): void {
  terminal?.close();
  terminal = undefined;
}

/**
 * What runs on this machine goes on, also one that has just been found again after a reload. The server's shell is
 * for the open project alone.
 */
function leaveTerminal(): void {
  const isOver = !terminal?.hasScreen || /exited|error/.test(terminal.state.status);
  if (!terminal || isOver || !("folderPath" in terminal.place)) return endTerminal();
  terminal.hide();
  others.set(terminal.place.folderPath, terminal);
  terminal = undefined;
}

function takeFormerTerminal(place: TerminalPlace): Terminal | undefined {
  if (!("folderPath" in place)) return undefined;
  const former = others.get(place.folderPath);
  others.delete(place.folderPath);
  return former;
}

function endRemovedTerminals(state: DesktopState): void {
  // Lists that can't be read are empty.
  if (!state.localProjectsHydrated) return;
  const listed = [...state.localProjects, ...state.localWorkspaceFolders];
  for (const [path, other] of others) {
    if (listed.some(({ folderPath }) => folderPath === path)) continue;
    other.close();
    others.delete(path);
  }
}

const OWNER = ["terminalOpen", "terminalProjectId", "terminalTarget"] as const;
const LISTS = ["localProjects", "localWorkspaceFolders"] as const;

useDesktopStore.subscribe((state, before) => {
  const hasChanged = (field: keyof DesktopState) => state[field] !== before[field];
  const isLeft = OWNER.some(hasChanged);
  if (isLeft) leaveTerminal();
  // What was left just now may have been removed before.
  if (isLeft || LISTS.some(hasChanged)) endRemovedTerminals(state);
});
