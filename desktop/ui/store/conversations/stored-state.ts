/** What the host has kept of local projects: their conversations, and the runs that go on. */
import {
  readStoredRecord,
  readStoredText,
  removeStoredText,
  storeText,
} from "@orvanta/shared/browser-storage";
import type { WorkflowConversations as HostConversations } from "../../../host/store/types.ts";
import {
  addStoredConversations,
  normalizeWorkflowConversations,
} from "../../model/conversations/index.ts";
import { normalizeLocalRunRecords } from "../../model/runs/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { holdRuntimeEvents, releaseRuntimeEvents, resumeLiveRuns } from "../runs/index.ts";
import { saveConversationsAfter, startFromStoredConversations } from "../turns/index.ts";

/** Where older versions of the page kept conversations, and the mark that they have moved. */
const BROWSER_CONVERSATIONS_KEY = "orvanta:run-conversations:v1";
const MOVED_KEY = "orvanta:run-conversations-sqlite-migrated:v1";

/**
 * Reads what was kept, and takes over the runs that go on. The home page needs the runs alone, which come
 * first: the conversations take as long as there are messages.
 */
export async function hydrateLocalDesktopState(onRunsRead?: () => void): Promise<void> {
  saveConversationsAfter(() => readStoredState());
  try {
    await readStoredState(onRunsRead);
  } catch (error) {
    useDesktopStore.setState({ localDesktopStateHydrated: true });
    showError(error);
  }
}

/** For whoever looks for a conversation: the window opens before they are read. */
export async function awaitStoredConversations(): Promise<void> {
  await readStoredState().catch(() => {
    // It was said when the window opened.
  });
}

let storedState: Promise<void> | undefined;

/** Once for each page. A read that has failed is tried again by the next who needs it. */
function readStoredState(onRunsRead?: () => void): Promise<void> {
  storedState ??= takeOverStoredState(onRunsRead).catch((error: unknown) => {
    storedState = undefined;
    throw error;
  });
  return storedState;
}

async function takeOverStoredState(onRunsRead?: () => void): Promise<void> {
  const { orvantaDesktop } = window;
  holdRuntimeEvents();
  try {
    await moveBrowserConversations();
    const stored = await orvantaDesktop.openLocalDesktopState();
    useDesktopStore.setState(({ localRunRecords }) => ({
      localRunRecords: { ...normalizeLocalRunRecords(stored.localRunRecords), ...localRunRecords },
    }));
    resumeLiveRuns(stored.liveRuns.filter(({ answer }) => !answer));
    releaseRuntimeEvents(stored.lastEventOrder, { areAnswersHeld: true });
    onRunsRead?.();
    await addStoredMessages(stored.workflowConversations);
    const conversations = startFromStoredConversations(
      normalizeWorkflowConversations(stored.workflowConversations),
    );
    useDesktopStore.setState(({ workflowConversations }) => ({
      // What the user has begun meanwhile stays.
      workflowConversations: addStoredConversations(conversations, workflowConversations),
      localDesktopStateHydrated: true,
    }));
    resumeLiveRuns(stored.liveRuns.filter(({ answer }) => answer));
    releaseRuntimeEvents(stored.lastEventOrder);
  } catch (error) {
    releaseRuntimeEvents();
    throw error;
  }
  orvantaDesktop.completeLocalDesktopStateMigration().catch(() => {
    // The host tries again at the next start.
  });
}

async function addStoredMessages(conversations: Record<string, HostConversations>): Promise<void> {
  const sessions = new Map(
    Object.entries(conversations).flatMap(([workflowId, state]) =>
      state.sessions.map((session) => [`${workflowId}\n${session.conversationId}`, session]),
    ),
  );
  const { readLocalMessages } = window.orvantaDesktop;
  // The host reads the next ones while these arrive.
  let next = readLocalMessages();
  for (let stored = await next; stored; stored = await next) {
    next = readLocalMessages();
    for (const { workflowId, conversationId, message } of stored) {
      sessions.get(`${workflowId}\n${conversationId}`)?.messages.push(message);
    }
  }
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
