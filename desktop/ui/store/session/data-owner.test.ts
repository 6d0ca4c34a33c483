/*
 * Follows what the store holds of a user's work on a server when the key is refused and when the
 * user leaves. `begin` brings the store into one busy state and returns `readAll`, a snapshot that
 * the tests compare with `ALL` or `NOTHING`. A refused key must keep the work and let it go on
 * after the same user signs in. Another user, signing out or another server must drop it, stop the
 * stream and cancel the publishing.
 */
import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { createLiveLocalRunRecord, type RuntimeEvent } from "@orvanta/shared/live-runs";
import { startServer } from "@orvanta/testing/server";
import { startTestStore } from "@orvanta/testing/store";
import { EMPTY_PARAMS_DRAFT } from "../../model/params/index.ts";
import { createWorkflowEntrypointScopeKey } from "../../model/projects/index.ts";
import { createPublishProgress, type PublishProgress } from "../../model/publishing/index.ts";
import { apiClient, createApiClient, type RunStreamCallbacks } from "../../server/index.ts";
import {
  changeConversationDraft,
  completePasswordLogin,
  createConversation,
  loadWorkflows,
  logoutRemoteAccount,
  runConversation,
  selectWorkflow,
  setConnection,
  startConnection,
  startDesktopStore,
  submitUserInput,
  useDesktopStore,
} from "../index.ts";

initI18n({ preference: "en" });

const state = () => useDesktopStore.getState();

const SERVER_SCOPE = createWorkflowEntrypointScopeKey("w", "1.0.0", "main");
/**
 * Differs from the server's scope in the version alone, "dev" instead of "1.0.0". What is kept
 * under it belongs to this machine and has to survive when the user leaves.
 */
const LOCAL_SCOPE = createWorkflowEntrypointScopeKey("w", "dev", "main");

const question = { requestId: "q", nodeName: "ask", title: "?", params: [], createdAt: "" };

/**
 * Ada talks to a project of the server: it is answering her first message, the second waits, and she writes the
 * third. Another of its runs waits for her, and a project of this machine is on its way to the server.
 */
async function begin(t: TestContext) {
  const server = await startServer();
  t.after(() => server.close());
  const store = await startTestStore(t, { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url });
  await startConnection(await window.orvantaDesktop.getConnectionInfo());
  const signIn = (email: string) =>
    completePasswordLogin({ serverUrl: server.url, email, password: "stand-in" });
  await signIn("ada@example.com");
  const { apiKey } = state().connection;
  const project = { name: "Engine", projectType: "conversation" } as const;
  const id = (await apiClient.createWorkflowProject(project)).data!.workflowId;
  await loadWorkflows({ selectDefault: false });
  assert.equal(await selectWorkflow(id, "server"), true);

  startDesktopStore();
  // One promise serves all runs. Once `end` has been called, a later run ends as soon as it
  // begins, which the first test relies on for the second message.
  const { promise: ended, resolve: end } = Promise.withResolvers<{
    errCode: number;
    data: object;
  }>();
  // Each run puts a new object here. `begin` returns the one of the first run, so `stream.signal`
  // in the tests stays that run's signal even after a second run has started.
  let stream!: { tell(event: object): void; signal: AbortSignal };
  const runStream = t.mock.method(apiClient, "runStream", (...args: unknown[]) => {
    const { onRuntimeEvent } = args[3] as RunStreamCallbacks;
    const { signal } = args[4] as { signal: AbortSignal };
    stream = { tell: (event) => onRuntimeEvent!(event as RuntimeEvent), signal };
    // An aborted run has to settle as well, as nobody may call `end` for it. Here it answers with
    // 499.
    const aborted = new Promise((resolve) =>
      signal.addEventListener("abort", () => resolve({ errCode: 499, errMessage: "" })),
    );
    return Promise.race([ended, aborted]);
  });
  createConversation();
  // This resolves while the run is still open, since `ended` is pending. By then `runStream` has
  // been called and `stream` is set, which the next lines need.
  await runConversation({ args: [], messageText: "Hello" });
  const started = { type: "workflow_started", runId: "r", workflowName: "Engine" };
  stream.tell(started);
  // With the input queue on, the second message waits behind the open run instead of starting one,
  // so `runStream` stays at one call.
  const structure = { structure: { conversation: { inputQueue: { enabled: true } } } } as never;
  await runConversation({ args: [], messageText: "Again" }, undefined, "", structure);
  const { conversationId } = state().serverConversations[id]!.sessions[0]!;
  changeConversationDraft(conversationId, () => ({ messageText: "And then" }));
  const asking = createLiveLocalRunRecord({ runId: "w", workflowName: "w", startedAt: "2026" });
  const waiting = { ...asking, status: "waiting_for_input", pendingUserInput: question };
  // Added to the runs that are there, so that the memory holds both "r" and "w".
  useDesktopStore.setState(({ serverRuntimeRunMemory: runs }) => ({
    serverRuntimeRunMemory: { ...runs, [id]: [...runs[id]!, waiting] },
    selectedRun: waiting,
    toolPermissionPolicies: { [SERVER_SCOPE]: {}, [LOCAL_SCOPE]: {} },
    entrypointDrafts: { [SERVER_SCOPE]: EMPTY_PARAMS_DRAFT, [LOCAL_SCOPE]: EMPTY_PARAMS_DRAFT },
    publishProgress: createPublishProgress({ requestId: "p" } as PublishProgress),
  }));

  // Reads the store anew at each call. What is gone shows as undefined, or as "" for the runs.
  // Drafts and policies are merged, so a scope left behind in either of them is noticed.
  const readAll = () => {
    const { serverConversations, conversationDrafts, serverRuntimeRunMemory } = state();
    const { selectedRun, entrypointDrafts, toolPermissionPolicies } = state();
    return {
      said: serverConversations[id]?.sessions[0]?.messages.map(({ content }) => content).join(),
      draft: conversationDrafts[conversationId]?.messageText,
      runs: (serverRuntimeRunMemory[id] ?? [])
        .map(({ runId }) => runId)
        .sort()
        .join(),
      shown: selectedRun?.runId,
      entered: Object.keys({ ...entrypointDrafts, ...toolPermissionPolicies }),
    };
  };
  return { server, store, signIn, end, stream, runStream, readAll, apiKey };
}

/**
 * "Hello," is two messages joined by a comma: hers, and an answer that is still empty. "Again" is
 * missing because it waits in the queue.
 */
const ALL = {
  said: "Hello,",
  draft: "And then",
  runs: "r,w",
  shown: "w",
  entered: [SERVER_SCOPE, LOCAL_SCOPE],
};
const NOTHING = {
  said: undefined,
  draft: undefined,
  runs: "",
  shown: undefined,
  entered: [LOCAL_SCOPE],
};

test("what somebody does on a server outlives their key", async (t) => {
  const { server, store, signIn, end, stream, runStream, readAll, apiKey } = await begin(t);
  assert.deepEqual(readAll(), ALL);
  // Revoked through a separate client, so the store learns of it from the 401 to its own next
  // request.
  await createApiClient(server.url, apiKey).revokeApiKey(state().connection.apiKeyId!);
  const { errCode } = await submitUserInput("w", question, {});
  assert.equal(errCode, 401);
  await store.until(({ connection }) => !connection.user);
  assert.deepEqual([readAll(), stream.signal.aborted], [ALL, false]);
  end({ errCode: 0, data: { status: "success" } });
  await store.until(() => readAll().runs === "w");
  assert.equal(
    runStream.mock.callCount(),
    1,
    "what waits doesn't go out with a key that nobody takes",
  );
  // The queued message goes out during the sign-in: the count is 2 as soon as it resolves.
  assert.equal((await signIn("ada@example.com")).ok, true);
  assert.equal(runStream.mock.callCount(), 2);
  // Four messages now: "Hello", "", "Again" and "". The runs are compared with themselves, which
  // leaves them open here.
  assert.deepEqual(readAll(), { ...ALL, said: "Hello,,Again,", runs: readAll().runs });
  assert.equal(state().publishProgress!.canCancel, true);
});

const ENDS = {
  "another user": ({ signIn }: Awaited<ReturnType<typeof begin>>) => signIn("bob@example.com"),
  "signing out": () => logoutRemoteAccount(),
  "another server": async () => setConnection({ serverUrl: "http://127.0.0.1:1" }),
};

for (const [name, leave] of Object.entries(ENDS)) {
  for (const isRefused of [false, true]) {
    test(`nothing of it is left after ${name}${isRefused ? ", also once the key was refused" : ""}`, async (t) => {
      const work = await begin(t);
      // Takes the user away without asking the server. The work must still be complete afterwards,
      // so that it is `leave` that clears it.
      if (isRefused) setConnection({ user: undefined });
      assert.deepEqual(work.readAll(), ALL);
      await leave(work);
      await work.store.until(({ publishProgress }) => publishProgress?.phase === "cancelled");
      assert.deepEqual([work.readAll(), work.stream.signal.aborted], [NOTHING, true]);
      // Still one call: the message that waited was dropped and not sent on the way out.
      assert.deepEqual([state().selectedWorkflow, work.runStream.mock.callCount()], ["", 1]);
    });
  }
}
