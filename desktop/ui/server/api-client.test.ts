/*
 * Tests the API client against real HTTP servers on this machine: small ones whose answers each
 * test writes itself, and the shared test server where faults are needed. The client doesn't throw
 * for a failed request but returns an answer with an errCode, and isUnanswered marks those that
 * didn't come from the server itself. Reading a file is the exception and rejects. Servers and
 * hooks are put back after each test, since some of them are shared by the whole process.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { test, type TestContext } from "node:test";
import { setImmediate } from "node:timers/promises";
import { initI18n } from "@orvanta/shared/i18n";
import { startServer, type Fault } from "@orvanta/testing/server";
import { projectEndpoints } from "./endpoints/projects.ts";
import {
  createApiClient,
  createWorkflowRunError,
  formatApiResponseError,
  getVersionOptions,
  readWorkflowRunError,
  ServerConnection,
  validateApiConnectionWithClient,
  type ApiResponse,
} from "./index.ts";

// The expected messages below are English, and the same language is sent along as
// x-workflow-locale.
initI18n({ preference: "en" });

async function serve(t: TestContext, answer: RequestListener): Promise<string> {
  const server = createServer(answer);
  // Port 0 lets the system pick a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => void server.listen(0, "127.0.0.1", resolve));
  // Connections that are kept alive would hold the closed server open, so they are ended too.
  t.after(() => void server.close().closeAllConnections());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test("whatever comes back is an answer, and it tells whether the server itself has given it", async (t) => {
  const refusal = { errCode: 7, errMessage: "No.", data: { reason: "mood" } };
  // 5000 characters in all, of which the message may quote only the first 300, followed by dots.
  const page = "<h1>".padEnd(5000, "x");
  // An object with an errCode passes unchanged whatever the HTTP status is. Otherwise the client
  // makes up the answer: a failed status such as 404 or 502 becomes the errCode, while 200 can't
  // tell of a failure and gives -1.
  const cases: [status: number, body: string, expected: object][] = [
    [200, ` ${JSON.stringify(refusal)} `, refusal],
    [404, JSON.stringify(refusal), refusal],
    [
      200,
      " ",
      { errCode: -1, errMessage: "Server returned an empty response.", isUnanswered: true },
    ],
    [
      404,
      "",
      {
        errCode: 404,
        errMessage: "HTTP 404 Not Found: Server returned an empty response.",
        isUnanswered: true,
      },
    ],
    [
      200,
      "[1,2]",
      {
        errCode: -1,
        errMessage: "HTTP 200 OK: Server returned JSON in an unexpected format.",
        data: [1, 2],
        isUnanswered: true,
      },
    ],
    [
      200,
      '{"errCode":0,"errMessage":"","data":{"accessToken":"sec',
      {
        errCode: -1,
        errMessage: "HTTP 200 OK: The server's answer was cut short. Try again.",
        isUnanswered: true,
      },
    ],
    [
      502,
      page,
      {
        errCode: 502,
        errMessage: `HTTP 502 Bad Gateway: Server returned a non-JSON response: ${page.slice(0, 300)}...`,
        isUnanswered: true,
      },
    ],
  ];
  const url = await serve(t, ({ url: address }, response) => {
    // The address is the place in the table: "/3" gets the fourth case.
    const [status, body] = cases[Number(address!.slice(1))]!;
    response.writeHead(status).end(body);
  });
  const client = createApiClient(url);
  for (const [index, [, , expected]] of cases.entries()) {
    assert.deepEqual(await client.request(`/${index}`), expected);
  }
  // A request that the caller has aborted gets a code of its own, 499, apart from the -1 of a
  // server that can't be reached, as in the next line.
  assert.equal((await client.request("/0", { signal: AbortSignal.abort() })).errCode, 499);
  assert.equal((await createApiClient("http://127.0.0.1:1").getMe()).errCode, -1);
});

test("a request goes to the server and with the key that there were when it was made", async (t) => {
  const seen: string[] = [];
  const url = await serve(t, ({ method, url: address, headers }, response) => {
    // A header that wasn't sent is written as "undefined", which is how the expected lines show a
    // request without a key.
    seen.push(`${method} ${address} ${headers.authorization} ${headers["x-workflow-locale"]}`);
    response.end();
  });
  // Spaces around the address and the key are dropped, and so are the path and the query: the
  // requests below go to the bare origin.
  const client = createApiClient(` ${url}/api/auth/me?x=1 `, " key ");
  // The id has to be escaped as a single path segment, and the empty cursor is left out of the
  // query.
  const asked = client.listRunsPage("a/b #1", { pageSize: 5, cursor: "" });
  // The first request is still under way here. It must arrive with the old address and key,
  // although the client already points elsewhere.
  client.configure("http://127.0.0.1:1", "");
  await asked;
  // A key of blanks counts as none, so no authorization header is sent.
  client.configure(`${url}/`, " ");
  await client.listWorkflows();
  client.configure(url, "key");
  // The health check goes without the key even though one is set; the publish after it carries the
  // key again.
  await client.health();
  await client.publish("p", "log");
  assert.deepEqual(seen, [
    "GET /api/workflows/a%2Fb%20%231/runs?pageSize=5 Bearer key en",
    "GET /api/workflows undefined en",
    "GET /health undefined en",
    "POST /api/workflows/p/publish Bearer key en",
  ]);
  // Switching the server off is written out as false, and each desktop platform repeats the same
  // query name.
  const { path } = projectEndpoints.uploadPackage("p", new File([], "a b"), {
    server: false,
    desktop: ["macos", "windows"],
  });
  assert.equal(
    path,
    "/api/workflows/p/package?fileName=a+b&serverRuntime=false&desktopPlatform=macos&desktopPlatform=windows",
  );
});

test("only the server itself refuses a key; with a gateway's answer it isn't reached", async (t) => {
  await using server = await startServer();
  const told = t.mock.fn();
  const lost = t.mock.fn();
  // The hooks are static and so reach every client in the process. They are taken off again below,
  // or later tests would call these mocks.
  Object.assign(ServerConnection, { onRefused: told, onUnanswered: lost });
  t.after(() => Object.assign(ServerConnection, { onRefused: undefined, onUnanswered: undefined }));
  const ask = async (fault: Fault) => {
    server.faults.set({
      "GET /api/workflows": fault,
      "POST /api/workflows/:workflowId/run/stream": fault,
    });
    const client = createApiClient(server.url, server.apiKey);
    // One plain and one streamed request, because both ways of asking have to judge an answer
    // alike.
    const answers = [await client.listWorkflows(), await client.runStream("w", "latest", [])];
    const isUnanswered = answers.map((answer) => answer.isUnanswered === true);
    // The mocks are never reset, so the counts add up over the three calls: 2 unanswered, then 4,
    // and at last 2 refusals on top.
    const calls = [lost, told].map(({ mock }) => mock.callCount());
    return [...answers.map(({ errCode }) => errCode), ...isUnanswered, ...calls];
  };
  assert.deepEqual(await ask("gateway 503"), [503, 503, true, true, 2, 0]);
  // A gateway's 401 is turned into -1, so nobody takes the user's key for refused. Only the
  // server's own 401 in the next line reaches onRefused.
  assert.deepEqual(await ask("gateway 401"), [-1, -1, true, true, 4, 0]);
  assert.deepEqual(await ask(401), [401, 401, false, false, 4, 2]);
  // The hook is told which key was refused.
  assert.deepEqual(told.mock.calls[0]!.arguments, [server.apiKey]);
});

// The statuses give 1.0.0 online, 1.1.0 offline and 1.2.0 without a status. Only the offline one
// is dropped, so a missing status counts as offered.
test("a version that the server has taken back is not offered", () => {
  const versions = ["online", "offline", undefined].map((status, index) => ({
    version: `1.${index}.0`,
    status,
  }));
  const read = (latest: string | null) =>
    getVersionOptions({ name: "", nextVersion: "", latest, versions }).map(({ label }) => label);
  assert.deepEqual(read(null), ["draft", "1.0.0", "1.2.0"]);
  // The latest version gets an entry of its own and is still listed under its number.
  assert.deepEqual(read("1.2.0"), ["draft", "latest (1.2.0)", "1.0.0", "1.2.0"]);
});

test("an answer may take its time, but nobody waits for a server that has gone", async (t) => {
  let questions = 0;
  const server = createServer((request, response) => {
    // Every request but the health check is left hanging, like a server that is busy with a long
    // answer.
    if (request.url !== "/health") return;
    questions += 1;
    // Closing the connection each time makes the next question open a new one, which a server that
    // no longer listens will refuse.
    response.setHeader("connection", "close").end();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  t.after(() => server.closeAllConnections());
  const client = createApiClient(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  // Only setTimeout is mocked, and only after the server listens. The setImmediate used below is
  // real and lets the network go on.
  t.mock.timers.enable({ apis: ["setTimeout"] });
  let answer: ApiResponse | undefined;
  void client.listWorkflows().then((response) => (answer = response));
  // Moves the mocked clock by a second and then gives real input and output a turn, until the
  // condition holds.
  const wait = async (isOver: () => unknown) => {
    while (!isOver()) {
      t.mock.timers.tick(1000);
      await setImmediate();
    }
  };
  // Ends after three health questions or with an early answer, whichever comes first; the next
  // line then makes sure that it wasn't an answer.
  await wait(() => answer ?? questions === 3);
  assert.equal(answer, undefined);
  // No new connection is accepted from here on, but the hanging request stays open. The answer can
  // therefore come only from a health question that fails.
  server.close();
  await wait(() => answer);
  assert.deepEqual(answer, {
    errCode: -1,
    errMessage: "Cannot connect to the Orvanta Server. Check the server URL.",
    isUnanswered: true,
  });
});

test("a refusal reads as what the user can do about it", async (t) => {
  const source = { reason: "data_source_not_authorized", sourceId: " tea " };
  // A data source that isn't authorized is recognised by the reason in the data or, without data,
  // by the wording of the message. Its id is trimmed, so " tea " is shown as “tea”. A message
  // nobody knows is kept, and an empty one gives way to the errCode.
  const cases: [errCode: number, errMessage: string, data: unknown, expected: RegExp][] = [
    [403, "", source, /^Data source “tea” is not authorized/],
    [500, 'Kanban data source "tea" is not authorized for sharing.', null, /^Data source “tea”/],
    [401, "no", null, /require signing in/],
    [403, "no", null, /lacks permission/],
    [500, "It broke.", null, /^It broke\.$/],
    [500, "", null, /errCode 500/],
  ];
  for (const [errCode, errMessage, data, expected] of cases) {
    const refusal = { errCode, errMessage, data };
    const shown = formatApiResponseError(refusal);
    assert.match(shown, expected);
    // Turned into an error and read back, the refusal must keep its code and data and carry the
    // readable message.
    const told = readWorkflowRunError(createWorkflowRunError(refusal));
    assert.deepEqual(told, { ...refusal, errMessage: shown });
  }
  const url = await serve(t, ({ url: address }, response) => {
    // The server is healthy but refuses everything else, so the check has to fail for the lack of
    // permission and not for an unreachable address.
    const errCode = address === "/health" ? 0 : 403;
    response.end(JSON.stringify({ errCode, errMessage: "" }));
  });
  const check = await validateApiConnectionWithClient(createApiClient(url));
  // Only a failed check carries a message, hence the test for the property before it is read.
  assert.deepEqual(
    [check.ok, "message" in check && /permission/.test(check.message)],
    [false, true],
  );
});

test("the file of a run comes as it is, or fails", async (t) => {
  const url = await serve(t, ({ url: address, headers }, response) => {
    // Answers only the escaped id with the download flag, and sends the authorization header back
    // as the content, which shows that the key went along.
    if (address !== "/api/workflows/files/a%2Fb?download=1") response.writeHead(404).end("{}");
    else response.writeHead(200, { "content-type": "image/png" }).end(headers.authorization);
  });
  const client = createApiClient(url, "key");
  const content = await client.getWorkflowFileBlob("a/b", { download: true });
  assert.deepEqual([content.type, await content.text()], ["image/png", "Bearer key"]);
  // Without the flag the address differs and gets a 404. There is no answer object for a Blob, so
  // the failure comes as a rejection.
  await assert.rejects(client.getWorkflowFileBlob("a/b"), {
    message: "HTTP 404 Not Found: Unable to read workflow file.",
  });
  await assert.rejects(createApiClient().getWorkflowFileBlob("a"), {
    message: "Server URL is not configured.",
  });
});
