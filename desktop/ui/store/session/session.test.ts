/*
 * Runs the store against a real test server and checks how the connection and the user's projects
 * follow what happens: signing in and out, refused keys, faults, lost answers and a server that
 * goes away and returns. `start` sets up server, store and host for each test. The tests then set
 * faults on the server or replace methods of the shared `apiClient`, call the store's actions and
 * read the outcome through `state`, `readNames` and `readError`. Changes meant to surprise the
 * store go through separate clients, which leave its own connection untouched.
 */
import assert from "node:assert/strict";
import { mkdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { initI18n } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import {
  publishProject,
  startServer,
  type ServerOptions,
  type StandInServer,
} from "@orvanta/testing/server";
import { startTestStore } from "@orvanta/testing/store";
import { getProjectDisplayName } from "../../model/projects/index.ts";
import { ANSWER_MS, apiClient, createApiClient } from "../../server/index.ts";
import {
  cancelOpening,
  completePasswordLogin,
  createServerApplication,
  createWorkflow,
  hasUnsavedChanges,
  leaveServerWait,
  leaveSignIn,
  loadWorkflows,
  logoutRemoteAccount,
  refreshServerProjects,
  revalidateConnection,
  run,
  selectWorkflow,
  selectWorkspace,
  setConnection,
  showUploadError,
  startConnection,
  uploadConversationRawFiles,
  useDesktopStore,
} from "../index.ts";

initI18n({ preference: "en" });

const state = () => useDesktopStore.getState();
/**
 * Gives "" when the output is no error, so a comparison with "" means that no error is shown.
 */
const readError = () => {
  const { output } = state();
  return output.type === "error" ? output.errMessage : "";
};

/** The window as it stands when the application has started, with a server that it could sign in to. */
async function start(t: TestContext, options?: ServerOptions) {
  const server = await startServer(options);
  t.after(() => server.close());
  const store = await startTestStore(t, { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url });
  await startConnection(await window.orvantaDesktop.getConnectionInfo());
  // The host keeps the sign-in in this file. Tests read the stored key from it, or put a folder in
  // its place to make storing fail.
  const file = path.join(store.application.home, "user-data", "orvanta-desktop.json");
  return { server, store, file };
}

/**
 * The server takes the default password; tests pass "?" to have the sign-in refused.
 */
function signIn({ url: serverUrl }: StandInServer, email: string, password = "stand-in") {
  return completePasswordLogin({ serverUrl, email, password });
}

/**
 * Works with clients of its own, so the store's connection stays as it is and its project list
 * doesn't know of the new project until it is read again.
 */
async function createServerProject({ url }: StandInServer, email: string, name: string) {
  const { data } = await createApiClient(url).loginWithPassword({ email, password: "stand-in" });
  await createApiClient(url, data!.accessToken).createWorkflowProject({
    name,
    projectType: "workflow",
  });
}

const readNames = () => state().workflows.map(({ name }) => name);

/** The next answer of the shared client to an operation waits until the test lets it go. */
function holdBack(t: TestContext, operation: "health" | "listWorkflows" | "getMe") {
  const answered = Promise.withResolvers<void>();
  const released = Promise.withResolvers<void>();
  // Has to be read before the method is replaced, or the late answer would call itself.
  const original = apiClient[operation] as () => Promise<any>;
  const answerLate = async () => {
    // The request goes out at once and with the key of that moment; its answer alone is kept back.
    // `answered` tells the test that it has arrived.
    const answer = await original.call(apiClient);
    answered.resolve();
    await released.promise;
    return answer;
  };
  // Once only: later calls, such as those of a sign-in that overtakes this one, get their answers
  // without delay.
  t.mock.method(apiClient, operation, answerLate, { times: 1 });
  return { answered: answered.promise, release: released.resolve };
}

test("whoever signs in stays signed in, and nothing is left of them when they sign out", async (t) => {
  const { server, store, file } = await start(t);
  await createServerProject(server, "ada@example.com", "Engine");
  const wrong = await signIn(server, "ada@example.com", "?");
  assert.deepEqual(wrong, { ok: false, message: "Wrong email or password." });
  // A refused password must not leave a key behind.
  assert.equal(state().connection.apiKey, "");

  const result = await signIn(server, "ada@example.com");
  assert.equal(result.ok && result.user.displayName, "Ada");
  assert.equal(await refreshServerProjects(), true);
  assert.deepEqual(readNames(), ["Engine"]);
  const { apiKey, apiKeyId } = state().connection;
  assert.ok(apiKeyId);
  // The host must have stored the same key that the page uses, or the user would be signed out at
  // the next start.
  assert.equal(JSON.parse(await readFile(file, "utf8")).auth.apiKey, apiKey);

  await logoutRemoteAccount();
  assert.deepEqual(readNames(), []);
  const { mode, serverUrl, user } = state().connection;
  // The address stays after signing out, while the mode goes back to "local" and the user is gone.
  assert.deepEqual([mode, serverUrl, user], ["local", server.url, undefined]);
  // Asks until the server refuses the old key, as signing out may resolve before the key is
  // revoked there.
  while ((await createApiClient(server.url, apiKey).getMe()).errCode !== 401);
  // The window lets the page reach this one address, where the next sign-in goes.
  const page = await store.application.shell.windows[0]!.options.page;
  assert.equal(page.readServerAddress!(), server.url);
});

test("a sign-in or sign-out that can't be stored leaves everything as it was, and says why", async (t) => {
  const { server, store, file } = await start(t);
  // With `force`, because there may be no file yet before the first sign-in.
  await rm(file, { force: true });
  // No file takes the place of a folder that holds something.
  await mkdir(path.join(file, "in-the-way"), { recursive: true });
  const refused = await signIn(server, "ada@example.com");
  assert.match(refused.ok ? "" : refused.message, /orvanta-desktop\.json/);
  // Page and host must agree: neither may hold a key that couldn't be stored.
  assert.deepEqual([state().connection.mode, state().connection.apiKey], ["local", ""]);
  assert.equal(store.application.host.options.config.auth.apiKey, "");

  await rm(file, { recursive: true });
  await signIn(server, "ada@example.com");
  // Without `force` this throws if there is no file, so it also shows that the sign-in before it
  // was stored.
  await rm(file);
  await mkdir(path.join(file, "in-the-way"), { recursive: true });
  await logoutRemoteAccount();
  assert.match(readError(), /orvanta-desktop\.json/);
  const { apiKey, user } = state().connection;
  assert.equal(user?.displayName, "Ada");
  // The key still works, so a sign-out that fails at storing hasn't revoked it on the server.
  assert.equal((await createApiClient(server.url, apiKey).getMe()).errCode, 0);
});

test("a server that goes away in the middle of a sign-in has the user when it is back", async (t) => {
  const { server, file } = await start(t);
  // The password is still accepted, but the check of the server that belongs to a sign-in fails.
  // The key is there by then, though not yet stored by the host.
  server.faults.set({ "GET /health": 502 });
  const result = await signIn(server, "ada@example.com");
  assert.match(result.ok ? "" : result.message, /^Cannot connect/);
  assert.equal(state().connection.status, "error");
  // A quiet check reports the loss by its result alone and leaves the output empty.
  assert.equal(await revalidateConnection({ isQuiet: true }), false);
  assert.equal(readError(), "");

  server.faults.set({});
  assert.equal(await revalidateConnection(), true);
  const { apiKey, user } = state().connection;
  assert.equal(user?.displayName, "Ada");
  // `revalidateConnection` has made up for the storing that the sign-in missed.
  assert.equal(JSON.parse(await readFile(file, "utf8")).auth.apiKey, apiKey);
});

test("only the account's own refusal signs the user out, and then they are asked to sign in", async (t) => {
  const { server, store } = await start(t);
  await createServerProject(server, "ada@example.com", "Engine");
  await signIn(server, "ada@example.com");
  const info = await window.orvantaDesktop.getConnectionInfo();
  // A broken connection, 500 and 502 say nothing about the key. The status becomes "error", but
  // Ada stays, and the next check brings her projects back without a new sign-in.
  for (const fault of ["break", 500, 502] as const) {
    server.faults.set({ "GET /api/auth/me": fault });
    await startConnection(info);
    assert.deepEqual(
      [state().connection.status, state().connection.user?.displayName],
      ["error", "Ada"],
    );
    server.faults.set({});
    assert.equal(await revalidateConnection({ isQuiet: true }), true);
    assert.deepEqual([state().connection.status, readNames()], ["connected", ["Engine"]]);
  }

  const { id } = state().workflows[0]!;
  // A 401 from some other endpoint isn't enough to sign her out: the store asks `getMe` for the
  // account, and that answers with 0.
  server.faults.set({ "GET /api/workflows/:workflowId/versions": 401 });
  // Without a replacement the mock calls the real method and records its promise, which is awaited
  // below.
  const account = t.mock.method(apiClient, "getMe");
  await apiClient.listVersions(id);
  assert.equal((await account.mock.calls[0]!.result!).errCode, 0);
  assert.equal(state().connection.user?.displayName, "Ada");

  server.faults.set({});
  const { apiKey, apiKeyId } = state().connection;
  await createApiClient(server.url, apiKey).revokeApiKey(apiKeyId!);
  await apiClient.listVersions(id);
  // The user goes after `listVersions` has resolved, once the account has refused the key too, so
  // the test has to wait for it.
  await store.until(({ connection }) => !connection.user);
  assert.match(readError(), /signing in/);
  await logoutRemoteAccount();
  assert.equal(await selectWorkflow(id, "server"), false);
  assert.match(readError(), /signing in/);
});

test("of answers with odd fields the page takes what it can use", async (t) => {
  const { server } = await start(t);
  await signIn(server, "ada@example.com");
  // Builds a method that succeeds with the given data. The cast lets through shapes that the types
  // forbid.
  const answer = (data: unknown) => async () => ({ errCode: 0, errMessage: "", data }) as any;
  const profile = { userId: 17, email: null, displayName: "Ada" };
  t.mock.method(apiClient, "getMe", answer({ profile, principal: null }));
  // Of the three entries that follow, this one stays, since its id is a string. Its name 3 is no
  // text, so the id is displayed, and the version without fields is dropped.
  const tea = { id: "tea", name: 3, versions: [{}], projectInfo: { declarations: null } };
  t.mock.method(apiClient, "listWorkflows", answer([null, { id: 3 }, tea]));
  assert.equal(await revalidateConnection(), true);
  // The number 17 becomes the text "17", and the null email becomes "".
  assert.deepEqual(state().connection.user, { userId: "17", email: "", displayName: "Ada" });
  // An answer without `files` can't be used at all: opening ends with a message, and `loading`
  // must not stay on.
  t.mock.method(apiClient, "getFiles", answer({}), { times: 1 });
  await selectWorkflow("tea", "server");
  assert.deepEqual(
    [state().loading, readError()],
    [false, "Server returned JSON in an unexpected format."],
  );
  const files = [
    { path: null, content: "" },
    { path: "a", content: "" },
  ];
  t.mock.method(apiClient, "getFiles", answer({ files }));
  await selectWorkflow("tea", "server");
  // The entry without a path is left out, which makes one file of two. Leaving it out must not
  // count as a change by the user.
  assert.deepEqual([state().loading, state().files.length, hasUnsavedChanges()], [false, 1, false]);
  const [project, ...others] = state().workflows;
  assert.deepEqual(
    [getProjectDisplayName(project!, "en"), project!.versions, others],
    ["tea", [], []],
  );
});

test("a server that keeps its list to itself holds up what is there alone, and not for ever", async (t) => {
  const { server } = await start(t);
  const packageJson = JSON.stringify({ id: "", name: "Here", version: "1.0.0" });
  const made = await createWorkflow("Here", [
    { path: "package.json", content: packageJson },
    { path: "index.ts", content: "" },
  ]);
  const { id } = made.data!.project;
  await signIn(server, "ada@example.com");
  server.faults.set({ "GET /api/workflows": "hold" });
  // Resolves although the server holds its list back, so projects of this machine needn't wait for
  // it.
  await loadWorkflows({ selectDefault: false });
  const cancelled = selectWorkflow("there", "server");
  // Gives the opening time to begin waiting for the list. Giving it up then returns false and
  // shows no error.
  await pause(20);
  cancelOpening();
  assert.equal(await cancelled, false);
  assert.equal(readError(), "");

  const { timeout } = AbortSignal;
  // Shortens the wait for an answer to 500 ms and leaves other timeouts as they are. The original
  // is taken out first, or this would call itself.
  const shorten = (milliseconds: number) =>
    timeout(milliseconds === ANSWER_MS ? 500 : milliseconds);
  t.mock.method(AbortSignal, "timeout", shorten);
  // Loads once more, because the request before it began with the full time.
  await loadWorkflows({ selectDefault: false });
  const late = selectWorkflow("there", "server");
  // Read while the opening still waits: the window isn't blocked by a list that doesn't come.
  assert.equal(state().loading, false);
  assert.equal(await late, false);
  assert.match(readError(), /did not answer in time/);
  assert.equal(await selectWorkflow(id, "local"), true);
});

test("a sign-in that the user gives up changes nothing", async (t) => {
  const { server } = await start(t);
  await signIn(server, "ada@example.com");
  const { apiKey } = state().connection;
  // Holds the sign-in at three different steps. Each must be passed before it can succeed, or
  // `attempt` would be ok and the test would fail.
  for (const endpoint of ["POST /api/auth/login", "GET /api/workflows", "GET /api/auth/me"]) {
    server.faults.set({ [endpoint]: "hold" });
    const attempt = signIn(server, "bob@example.com");
    // Up to 200 ms for the attempt to reach the step that is held.
    await Promise.race([attempt, pause(200)]);
    leaveSignIn();
    assert.equal((await attempt).ok, false);
    server.faults.set({});
    const { connection } = state();
    // Ada's key and name must be there after each round, whichever step Bob's sign-in had reached.
    assert.deepEqual([connection.apiKey, connection.user?.displayName], [apiKey, "Ada"], endpoint);
  }
});

test("a new cloud app can be given up, whatever else the user has waited for since", async (t) => {
  const { server } = await start(t);
  const made = await createWorkflow("Here", [
    { path: "package.json", content: JSON.stringify({ id: "", name: "Here", version: "1.0.0" }) },
    { path: "index.ts", content: "" },
  ]);
  await signIn(server, "ada@example.com");
  server.faults.set({ "POST /api/workflows": "hold" });
  const { id } = made.data!.project;
  const created = createServerApplication(id);
  // A second wait that begins and ends in between. It must not take the place of the first, which
  // `leaveServerWait` still has to end with 499.
  await signIn(server, "ada@example.com", "?");
  leaveServerWait();
  assert.equal((await created).errCode, 499);

  // Nobody has waited for it, but there it is: the next try finds it.
  server.faults.set({});
  assert.equal((await createServerApplication(id)).errCode, 0);
  // One project and not two: the second try took up the one that the first had left on the server.
  assert.equal((await apiClient.listWorkflows()).data!.length, 1);
});

test("a server that goes away is missed, and what was open there comes back with it", async (t) => {
  const dataDir = createTemporaryFolder(t);
  const { server, store } = await start(t, { dataDir });
  const { url, apiKey } = server;
  await createServerProject(server, "ada@example.com", "Engine");
  await signIn(server, "ada@example.com");
  await refreshServerProjects();
  const { id } = state().workflows[0]!;
  await server.close();
  await selectWorkflow(id, "server");
  await store.until(({ connection }) => connection.status === "error");
  assert.match(readError(), /Cannot connect to the Orvanta Server/);

  // The same port, folder and key make it the same server to the store: its address, Ada's key and
  // her project remain valid.
  const back = await startServer({ apiKey, dataDir, port: Number(new URL(url).port) });
  t.after(() => back.close());
  assert.equal(await revalidateConnection({ isQuiet: true }), true);
  assert.deepEqual([readNames(), state().selectedWorkflow], [["Engine"], id]);
  // It was read once more: the server has no files of it.
  assert.match(readError(), /has no version/);
});

test("why a file was not sent can still be read when the server is back", async (t) => {
  const { server } = await start(t);
  const files = { "index.html": "" };
  const id = await publishProject(server, { name: "Tea", projectType: "kanban", files });
  await signIn(server, "you@stand-in.example");
  await refreshServerProjects();
  assert.equal(await selectWorkflow(id, "server"), true);
  // `isUnanswered` marks the failure as a lost answer. The message comes from sending and not from
  // reading, so the check below must not clear it as it clears reading errors.
  const answer = async () => ({ errCode: 502, errMessage: "No.", isUnanswered: true }) as const;
  t.mock.method(apiClient, "uploadWorkflowFile", answer);
  await uploadConversationRawFiles("", [new File([], "tea.png")]).catch(showUploadError);
  assert.equal(await revalidateConnection({ isQuiet: true }), true);
  assert.equal(readError(), "No.");
  // Whoever tries again has read it.
  await uploadConversationRawFiles("", []);
  assert.equal(readError(), "");
});

test("of what was asked for another account nothing arrives", async (t) => {
  const { server } = await start(t);
  await createServerProject(server, "ada@example.com", "Engine");
  await createServerProject(server, "bob@example.com", "Boat");
  await signIn(server, "ada@example.com");
  const list = holdBack(t, "listWorkflows");
  const late = refreshServerProjects();
  await signIn(server, "bob@example.com");
  list.release();
  // True although the answer came too late to be used: being overtaken is no failure.
  assert.equal(await late, true);
  // Ada's "Engine" was dropped on arrival. Bob's "Boat" is missing too, as nothing has refreshed
  // the list for him.
  assert.deepEqual(readNames(), []);

  const health = holdBack(t, "health");
  const info = await window.orvantaDesktop.getConnectionInfo();
  // An opening without a key, held at its first question to the server, is overtaken by a sign-in.
  // When it goes on, it must not write its empty user over Ada.
  const opening = startConnection({ ...info, mode: "local", apiKey: "", user: undefined });
  await signIn(server, "ada@example.com");
  health.release();
  await opening;
  assert.equal(state().connection.user?.displayName, "Ada");

  const account = holdBack(t, "getMe");
  const check = revalidateConnection();
  // Waits until the server has named Ada, so that the key is taken away between the answer and its
  // use. `revalidateConnection` then finds the connection no longer current and returns before it
  // sets the user.
  await account.answered;
  setConnection({ apiKey: "", user: undefined });
  account.release();
  assert.equal(await check, true);
  assert.equal(state().connection.user, undefined);
});

test("an expired key asks for a sign-in, and what is open on the server waits for its user", async (t) => {
  const { server } = await start(t);
  await createServerProject(server, "ada@example.com", "Engine");
  await createServerProject(server, "ada@example.com", "Boat");
  await signIn(server, "ada@example.com");
  assert.equal(await selectWorkspace("server"), true);
  const open = state().workflows.find(({ name }) => name === "Engine")!.id;
  // Set directly, so that the project counts as open without its files being read.
  useDesktopStore.setState({ selectedWorkflow: open, selectedProjectSource: "server" });
  await createApiClient(server.url, state().connection.apiKey).revokeApiKey(
    state().connection.apiKeyId!,
  );
  assert.equal(await refreshServerProjects(), false);
  const { connection } = state();
  // The status stays "connected": the server is there, it just doesn't know the user.
  assert.deepEqual([connection.user, connection.status], [undefined, "connected"]);
  assert.match(readError(), /signing in/);
  // Of the two projects the open one stays in the list, so the user can go on with it after
  // signing in. "Boat" is gone.
  assert.deepEqual([state().selectedWorkflow, readNames()], [open, ["Engine"]]);

  server.faults.set({ "GET /health": 502 });
  // A sign-in that breaks off in the middle must not cost the open project either, as the
  // successful one after it shows.
  assert.equal((await signIn(server, "ada@example.com")).ok, false);
  server.faults.set({});
  assert.equal((await signIn(server, "ada@example.com")).ok, true);
  assert.deepEqual([state().selectedWorkflow, readNames()], [open, ["Engine"]]);
  // Another user must not see it: selection and list are empty.
  await signIn(server, "bob@example.com");
  assert.deepEqual([state().selectedWorkflow, readNames()], ["", []]);
});

test("a run of this machine that fails with a refused key asks for a sign-in, too", async (t) => {
  const { server, store } = await start(t);
  await signIn(server, "ada@example.com");
  // The script asks for the server's credentials while it runs, so the refusal comes to a run of
  // this machine and not to a request of the page.
  await openNewProject(store.application, "await workflow.getServerLLMCredentials();");
  await loadWorkflows();
  const { apiKey, apiKeyId } = state().connection;
  await createApiClient(server.url, apiKey).revokeApiKey(apiKeyId!);
  await run([]);
  await store.until(({ connection }) => !connection.user);
  assert.match(readError(), /signing in/);
  assert.equal(state().selectedRun?.status, "failed");
});

test("a project whose files were lost on the way has them soon", async (t) => {
  const { server, store } = await start(t);
  await signIn(server, "you@stand-in.example");
  // Kept before the mock is set, as the mock passes on to it whatever doesn't ask for files.
  const { fetch } = globalThis;
  // Two ways to lose an answer: `fetch` rejects as it does without a network, or a page of HTML
  // arrives with status 200 where JSON was due.
  const losses = [
    () => Promise.reject(new TypeError("lost")),
    async () => new Response("<h1>Sign in to the hotel's network</h1>"),
  ];
  for (const lose of losses) {
    const files = { "index.html": "<p>Engine</p>" };
    const id = await publishProject(server, { name: "Engine", projectType: "kanban", files });
    assert.equal(await refreshServerProjects(), true);
    // Requests for files alone are lost. The server still answers the others, so it counts as
    // connected.
    const network = t.mock.method(globalThis, "fetch", (...request: Parameters<typeof fetch>) =>
      String(request[0]).includes("/files") ? lose() : fetch(...request),
    );
    await selectWorkflow(id, "server");
    assert.equal(state().files.length, 0);
    assert.notEqual(readError(), "");
    network.mock.restore();
    // The test asks for nothing more: the store has to read again by itself. The first pause in
    // `readAgain` is 2000 ms, so this takes about two seconds a round.
    await store.until(({ files }) => files.length > 0);
    // The error has to go as well once the files are there.
    assert.deepEqual([readError(), state().connection.status], ["", "connected"]);
  }
});
