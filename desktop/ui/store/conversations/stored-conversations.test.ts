/*
 * Runs the page's store against a test host to see that conversations survive a failed read and a
 * failed save. Two conversations are put into the host's database, one of which the page can't
 * show. The read is made to fail once, then the save, and after each the next change has to bring
 * page and database together again. The steps build on one another, so their order matters.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { startTestStore } from "@orvanta/testing/store";
import type { ConversationMessage, ConversationSession } from "../../model/conversations/index.ts";
import { createConversation, deleteConversation, useDesktopStore } from "../index.ts";
import { hydrateLocalDesktopState } from "./index.ts";

const NOON = "2026-01-05T12:00:00.000Z";
const times = { createdAt: NOON, updatedAt: NOON };

/**
 * The title repeats the id, so the lists of titles below tell which conversation is there. The
 * cast lets a malformed message through.
 */
function createSession(conversationId: string, message: object): ConversationSession {
  const texts = { contextKey: "", title: conversationId, titleLocked: false };
  const messages = [{ id: "m", status: "success", ...times, ...message } as ConversationMessage];
  return { conversationId, ...texts, ...times, messages };
}

test("the page saves what it changes, and can't lose what it has not read", async (t) => {
  const { host } = (await startTestStore(t)).application;
  const store = host.store.getLocalDesktopStore();
  const readable = createSession("readable", { role: "user", content: "Hi" });
  // An answer without items, which no page shows.
  const broken = createSession("broken", { role: "assistant", content: "Hi" });
  await host.store.withMigrationFileReferenceWrite((database) =>
    database.replaceWorkflowConversations({ w: { sessions: [readable, broken] } }),
  );
  const readStored = () =>
    (store.readWorkflowConversations()["w"]?.sessions ?? []).map((session) => session.title).sort();
  const readShown = () =>
    useDesktopStore.getState().workflowConversations["w"]!.sessions.map(({ title }) => title);
  // Saves run in the background; each round gives them a turn of the event loop. It has no limit
  // of its own.
  const until = async (isReached: () => boolean) => {
    while (!isReached()) await new Promise(setImmediate);
  };

  const reading = t.mock.method(store, "readLocalRunSummaries", () => {
    throw new Error("no file handles left");
  });
  await hydrateLocalDesktopState();
  const { localDesktopStateHydrated, output } = useDesktopStore.getState();
  assert.deepEqual([localDesktopStateHydrated, output.type], [true, "error"]);

  // Has to come before the next change, whose save tries the failed read again.
  reading.mock.restore();
  useDesktopStore.setState({ selectedWorkflow: "w" });
  createConversation();
  // Three are stored but two shown: saving sends changes, not the whole list, so "broken" stays.
  await until(() => readStored().length === 3);
  assert.deepEqual(readShown(), ["New conversation", "readable"]);

  const saving = await host.store.withMigrationFileReferenceWrite((database) =>
    t.mock.method(database, "saveConversationChanges", () => {
      throw new Error("database or disk is full");
    }),
  );
  deleteConversation("readable");
  await until(() => saving.mock.callCount() === 1);
  saving.mock.restore();
  assert.equal(readStored().length, 3);
  // The next change takes the one before along.
  createConversation();
  // The blank conversation is used again, so three less "readable" makes two.
  await until(() => readStored().length === 2);
  assert.deepEqual(readStored(), ["New conversation", "broken"]);
});
