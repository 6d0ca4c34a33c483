/** What the host has kept of local projects: their conversations, and the runs that go on. */
import {
  readStoredRecord,
  readStoredText,
  removeStoredText,
  storeText,
} from "@orvanta/shared/browser-storage";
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

/** Reads what was kept, and takes over the runs that go on. */
export async function hydrateLocalDesktopState(): Promise<void> {
  saveConversationsAfter(readStoredState);
  try {
    await readStoredState();
  } catch (error) {
    useDesktopStore.setState({ localDesktopStateHydrated: true });
    showError(error);
  }
}

let storedState: Promise<void> | undefined;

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
    const conversations = normalizeWorkflowConversations(stored.workflowConversations);
    startFromStoredConversations(conversations);
    useDesktopStore.setState(({ workflowConversations, localRunRecords }) => ({
      // What the user has begun meanwhile stays.
      workflowConversations: addStoredConversations(conversations, workflowConversations),
      localRunRecords: { ...normalizeLocalRunRecords(stored.localRunRecords), ...localRunRecords },
      localDesktopStateHydrated: true,
    }));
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
