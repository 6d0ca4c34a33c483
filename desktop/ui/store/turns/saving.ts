/** Saves the conversations of local projects in the host: what has changed, one save after the other. */
import {
  findConversationChanges,
  rebindWorkflowConversations,
  type WorkflowConversations,
} from "../../model/conversations/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";

/** What the host has stored, and what it will have once it has answered. */
let savedConversations: WorkflowConversations = {};
let sentConversations: WorkflowConversations = {};

/** Reads what is stored: without it, the page would begin anew beside it. */
let readStoredState: (() => Promise<void>) | undefined;

export function saveConversationsAfter(read: () => Promise<void>): void {
  readStoredState = read;
}

/** Of projects that got another id while the conversations were read, which still name the one before. */
const idChanges: [previousId: string, id: string][] = [];

export function followConversationsTo(previousId: string, id: string): void {
  if (readStoredState) idChanges.push([previousId, id]);
  persistWorkflowConversations();
}

/** What is sent from now on builds on these. They are given back under the ids that their projects have now. */
export function startFromStoredConversations(read: WorkflowConversations): WorkflowConversations {
  const stored = idChanges.reduce(
    (conversations, [previousId, id]) => rebindWorkflowConversations(conversations, previousId, id),
    read,
  );
  savedConversations = stored;
  sentConversations = stored;
  readStoredState = undefined;
  return stored;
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
  // What is new is saved in any case.
  if (readStoredState) await readStoredState().catch(() => {});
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
