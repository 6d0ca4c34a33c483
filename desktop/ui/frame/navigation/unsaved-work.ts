/** What keeps the user from losing what they have typed. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { isLetterKey } from "../../kit/focus/index.ts";
import { finishLateSaves, giveUpDrafts, listDrafts } from "../../kit/unsaved-work/index.ts";
import {
  ensureSavedBeforeAction,
  hasUnsavedChanges,
  isSaveHeldUp,
  saveDraft,
  useDesktopStore,
  type DesktopState,
} from "../../store/index.ts";
import { confirmDiscardDrafts, flushEditorToStore } from "./drafts.ts";
import { useFrame } from "./frame-state.ts";

/** Called once for each page. */
export function watchUnsavedWork(): void {
  window.addEventListener("keydown", saveWithKeys, true);
  useDesktopStore.subscribe(saveWhenWanted);
  window.addEventListener("beforeunload", keepWindow);
  navigation.addEventListener("navigate", keepDialog);
  window.orvantaDesktop?.onQuitRequested(() => void quitWhenSaved());
}

/** With unsaved work the window can neither be closed nor loaded again. */
function keepWindow(event: BeforeUnloadEvent): void {
  // Nobody waits for it here, but what is sent now still arrives.
  void finishLateSaves();
  if (!hasUnsavedWork()) return;
  event.preventDefault();
  // It stays without a word, so the user is asked what has kept it.
  setTimeout(() => void confirmLeaveWindow());
}

/** The mouse's back button works beside an open dialog, too, and would take it away with its place. */
function keepDialog(event: NavigateEvent): void {
  // The way back from a project that is being opened ends that.
  const isOpening = useFrame.getState().projectOpening !== undefined;
  const isWayBack = event.navigationType === "traverse" && !isOpening;
  if (isWayBack && document.querySelector("dialog:modal")) event.preventDefault();
}

async function quitWhenSaved(): Promise<void> {
  if (hasUnsavedWork()) {
    await window.orvantaDesktop.answerQuitRequest(false);
    if (!(await confirmLeaveWindow())) return window.orvantaDesktop.dropQuitRequest();
  }
  await finishLateSaves();
  await window.orvantaDesktop.answerQuitRequest(true);
}

function hasUnsavedWork(): boolean {
  flushEditorToStore();
  return hasUnsavedChanges() || listDrafts("window").length > 0;
}

let leaving: Promise<boolean> | undefined;

/** One question, however often the user asks for the end. */
function confirmLeaveWindow(): Promise<boolean> {
  return (leaving ??= askToLeaveWindow().finally(() => (leaving = undefined)));
}

async function askToLeaveWindow(): Promise<boolean> {
  const action = translateDesktop("actionLeaveWorkspace");
  if (!(await settleUnsavedWork(action, "window"))) return false;
  giveUpDrafts();
  return true;
}

/**
 * Whether the user goes on to `action`: then their files are saved, and they have given up a document that
 * they were writing.
 */
export async function settleUnsavedWork(
  action: string,
  place?: "view" | "window",
): Promise<boolean> {
  flushEditorToStore();
  return (await ensureSavedBeforeAction(action)) && confirmDiscardDrafts(action, place);
}

/** Ctrl+S or Cmd+S belongs to the application, except in the terminal, which has a use of its own for it. */
function saveWithKeys(event: KeyboardEvent): void {
  const isSave = (event.ctrlKey || event.metaKey) && isLetterKey(event, "s");
  const isInTerminal = (event.target as Element).closest?.(".terminal-panel-container");
  if (!isSave || isInTerminal) return;
  event.preventDefault();
  // Whoever is asked something, such as whether to overwrite a file, answers that first.
  if (document.querySelector("dialog:modal")) return;
  for (const draft of listDrafts("window")) draft.save?.();
  isSaveWanted = true;
  const state = useDesktopStore.getState();
  saveWhenWanted(state, state);
}

/** Remembers the keys while a save has to wait. */
let isSaveWanted = false;

function saveWhenWanted(state: DesktopState, before: DesktopState): void {
  if (!isSaveWanted || isSaveHeldUp(state)) return;
  isSaveWanted = false;
  // What has stopped the last save would stop this one: the user knows of it, or has just said no to it.
  if (before.projectAction?.action === "save" && state.output.type === "error") return;
  if (!state.selectedWorkflow && !state.selectedWorkspaceFolderId) return;
  flushEditorToStore();
  if (hasUnsavedChanges()) void saveDraft();
}
