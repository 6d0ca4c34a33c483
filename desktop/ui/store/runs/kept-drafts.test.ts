/*
 * Plays two pages on one store: the first hands its drafts to the host as it unloads, the state is
 * reset, and a second takeOverDrafts brings back only the local ones.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { startTestStore } from "@orvanta/testing/store";
import { createConversationSession } from "../../model/conversations/index.ts";
import { EMPTY_PARAMS_DRAFT } from "../../model/params/index.ts";
import { takeOverDrafts, useDesktopStore } from "../index.ts";

test("a page hands on what is half written, and nothing that belongs to a server", async (t) => {
  await startTestStore(t);
  const initial = useDesktopStore.getState();
  await takeOverDrafts();
  const onServer = createConversationSession();
  const form = EMPTY_PARAMS_DRAFT;
  const draft = { messageText: "Hi", attachments: [], isSending: true, params: form };
  // Each record of drafts holds one local entry and one of a server; a question's key is local
  // when its first part is null.
  useDesktopStore.setState({
    serverConversations: { w: { activeConversationIds: {}, sessions: [onServer] } },
    conversationDrafts: { here: draft, [onServer.conversationId]: draft },
    entrypointDrafts: { '["w","dev","main"]': form, '["w","latest","main"]': form },
    questionDrafts: { '[null,"q"]': { why: "Bec" }, '["ada","q"]': { why: "So" } },
  });
  window.dispatchEvent(new Event("beforeunload"));

  // With true the state is replaced, not merged, so the drafts read below can only come from the
  // host.
  useDesktopStore.setState(initial, true);
  await takeOverDrafts();
  const { conversationDrafts, entrypointDrafts, questionDrafts } = useDesktopStore.getState();
  assert.deepEqual(
    { conversationDrafts, entrypointDrafts, questionDrafts },
    {
      conversationDrafts: { here: { ...draft, isSending: false } },
      entrypointDrafts: { '["w","dev","main"]': form },
      questionDrafts: { '[null,"q"]': { why: "Bec" } },
    },
  );
});
