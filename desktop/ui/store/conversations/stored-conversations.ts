/** The conversations of local projects, as the page finds them in the host and saves them there. */
import {
  readStoredRecord,
  readStoredText,
  removeStoredText,
  storeText,
} from "@orvanta/shared/browser-storage";
import {
  addStoredConversations,
  findConversationChanges,
  normalizeWorkflowConversations,
  type WorkflowConversations,
} from "../../model/conversations/index.ts";
import { normalizeLocalRunRecords } from "../../model/runs/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { resumeLiveRuns } from "../runs/live-runs.ts";
import { holdRuntimeEvents, releaseRuntimeEvents } from "../runs/runtime-events.ts";

/** Where older versions of the page kept conversations, and the mark that they have moved. */
const BROWSER_CONVERSATIONS_KEY = "orvanta:run-conversations:v1";
const MOVED_KEY = "orvanta:run-conversations-sqlite-migrated:v1";

/** What the host has stored, and what it will have once it has answered. */
let savedConversations: WorkflowConversations = {};
let sentConversations: WorkflowConversations = {};

/** Reads what was kept, and takes over the runs that go on. */
export async function hydrateLocalDesktopState(): Promise<void> {
  try {
    await readStoredState();
  } catch (error) {
    useDesktopStore.setState({ localDesktopStateHydrated: true });
    showError(error);
  }
}

let storedState: Promise<void> | undefined;
let isStateRead = false;

/** Once for each page. A read that has failed is tried again by the next who needs it. */
function readStoredState(): Promise<void> {
  storedState ??= takeOverStoredState().catch((error: unknown) => {
    storedState = undefined;
    throw error;
  });
  return storedState;
}

async function takeOverStoredState(): Promise<void> {
  const { orvantaDesktop } = window;
  holdRuntimeEvents();
  try {
    await moveBrowserConversations();
    const stored = await orvantaDesktop.readLocalDesktopState();
    savedConversations = normalizeWorkflowConversations(stored.workflowConversations);
    sentConversations = savedConversations;
    useDesktopStore.setState(({ workflowConversations, localRunRecords }) => ({
      // What the user has begun meanwhile stays.
      workflowConversations: addStoredConversations(savedConversations, workflowConversations),
      localRunRecords: { ...normalizeLocalRunRecords(stored.localRunRecords), ...localRunRecords },
      localDesktopStateHydrated: true,
    }));
    isStateRead = true;
    resumeLiveRuns(stored.liveRuns);
    releaseRuntimeEvents(stored.lastEventOrder);
  } catch (error) {
    releaseRuntimeEvents();
    throw error;
  }
  orvantaDesktop.completeLocalDesktopStateMigration().catch(() => {
    // The host tries again at the next start.
  });
}

/** Of a workflow that has conversations on both sides, those of the browser are kept. */
async function moveBrowserConversations(): Promise<void> {
  const { orvantaDesktop } = window;
  const conversations = normalizeWorkflowConversations(readStoredRecord(BROWSER_CONVERSATIONS_KEY));
  if (Object.keys(conversations).length === 0 || readStoredText(MOVED_KEY) === "true") return;
  const { workflowConversations } = await orvantaDesktop.readLocalDesktopState();
  await orvantaDesktop.migrateLocalConversations({ ...workflowConversations, ...conversations });
  storeText(MOVED_KEY, "true");
  removeStoredText(BROWSER_CONVERSATIONS_KEY);
}

/** Changes the conversations of local projects, and saves them. */
export function updateConversations(
  change: (conversations: WorkflowConversations) => WorkflowConversations,
): void {
  useDesktopStore.setState(({ workflowConversations }) => ({
    workflowConversations: change(workflowConversations),
  }));
  persistWorkflowConversations();
}

/** One save is under way; whatever changes meanwhile follows in one more. */
let isSaving = false;
let hasChanged = false;

/** What waits goes with the page: a host that is busy must not hold it up for longer. */
const MAX_WAIT_MS = 50;

const RETRY_MS = 5000;
let retryTimer: ReturnType<typeof setTimeout> | undefined;

/** Saves what has changed of the conversations since the last time. Belongs behind every change of them. */
export function persistWorkflowConversations(): void {
  hasChanged = true;
  if (!isSaving) void saveChanges();
}

async function saveChanges(): Promise<void> {
  isSaving = true;
  // Without it, the page would begin anew beside what is stored. What is new is saved in any case.
  if (!isStateRead) await readStoredState().catch(() => {});
  while (hasChanged) {
    hasChanged = false;
    await Promise.race([sendChanges(), new Promise((resolve) => setTimeout(resolve, MAX_WAIT_MS))]);
  }
  isSaving = false;
}

/** Grows when a save has failed: those after it have built on it. */
let failedSaves = 0;

/**
 * Saves without waiting for a save under way. Belongs before the start of a run that answers in a new
 * message: the host must have the message by then, whatever becomes of the page.
 */
export async function sendChanges(): Promise<void> {
  const { workflowConversations } = useDesktopStore.getState();
  const changes = findConversationChanges(sentConversations, workflowConversations);
  if (!changes) return;
  const failedBefore = failedSaves;
  sentConversations = workflowConversations;
  try {
    await window.orvantaDesktop.saveLocalConversationChanges(changes);
    if (failedSaves > failedBefore) return;
    savedConversations = workflowConversations;
    clearTimeout(retryTimer);
    retryTimer = undefined;
  } catch (error) {
    failedSaves += 1;
    sentConversations = savedConversations;
    // Said once; the disk may be full for long.
    if (!retryTimer) showError(error);
    clearTimeout(retryTimer);
    retryTimer = setTimeout(persistWorkflowConversations, RETRY_MS);
  }
}
