/*
 * Runs the client against small local HTTP servers to check how it reads streams: the events of a
 * run, the revisions of a board, and what it makes of broken or cancelled ones. serve starts a
 * server that sends the given pieces and returns a client for it; the tests then check what the
 * callbacks heard and what the call answered or threw. ServerConnection.onUnanswered is shared by
 * all clients, so the test that sets it takes it back.
 */
import assert from "node:assert/strict";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { initI18n } from "@orvanta/shared/i18n";
import { createApiClient, ServerConnection, type ApiClient } from "../index.ts";

// The expected messages are in English, and the terminal's address holds locale=en.
initI18n({ preference: "en" });

/** A server that sends these pieces, each on its own. */
async function serve(
  t: TestContext,
  pieces: (string | Buffer)[],
  status = 200,
): Promise<ApiClient> {
  const server = createServer((_request, response: ServerResponse) => {
    response.writeHead(status);
    const send = async () => {
      for (const piece of pieces) {
        response.write(piece);
        // Gives a piece time to leave before the next is written, so that the client can read them
        // apart.
        await pause(5);
      }
      response.end();
    };
    void send();
  });
  await new Promise<void>((resolve) => void server.listen(0, "127.0.0.1", resolve));
  // close alone would wait for connections that are still open.
  t.after(() => void server.close().closeAllConnections());
  return createApiClient(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, "key");
}

const EVENT = '{"type":"node_chunk","nodeName":"output","chunk":"Tür"}';
const RESULT = '{"type":"run_result","data":{"runId":"r"}}';
const ERROR = '{"type":"error","errCode":7,"errMessage":"No."}';
const success = { errCode: 0, errMessage: "", data: { runId: "r" } };
const bytes = Buffer.from(`${EVENT}\r\n\n${RESULT}`);
/**
 * ü takes two bytes in UTF-8 and indexOf gives the first; one more puts the cut between them, so
 * the decoder must keep half a letter until the next piece.
 */
const half = bytes.indexOf("ü") + 1;

test("a run streams its events and ends with its record", async (t) => {
  // An error event doesn't settle a run: with a record after it the run succeeds, without one its
  // code becomes the answer. A line that isn't JSON stops the reading, so the record behind it
  // isn't told. The comparison is strict: data: undefined has to be there as a key.
  const cases: [pieces: (string | Buffer)[], status: number, answer: object, told: string][] = [
    [
      [bytes.subarray(0, half), bytes.subarray(half, -5), bytes.subarray(-5)],
      200,
      success,
      "Tür,result",
    ],
    [[`${ERROR}\n${RESULT}\n`], 200, success, "error,result"],
    [[`${ERROR}\n`], 200, { errCode: 7, errMessage: "No.", data: undefined }, "error"],
    [
      [`${EVENT}\n`],
      200,
      { errCode: -1, errMessage: "Stream ended before the workflow returned a result." },
      "Tür",
    ],
    [
      [`<p>\n${RESULT}`],
      200,
      { errCode: -1, errMessage: "Server returned an invalid stream event." },
      "",
    ],
    [['{"errCode":401,"errMessage":"Who?"}'], 401, { errCode: 401, errMessage: "Who?" }, ""],
    [
      [],
      502,
      {
        errCode: 502,
        errMessage:
          "HTTP 502 Bad Gateway: Stream request failed before any runtime events were returned.",
        isUnanswered: true,
      },
      "",
    ],
  ];
  for (const [pieces, status, answer, told] of cases) {
    const heard: string[] = [];
    const client = await serve(t, pieces, status);
    const callbacks = {
      onOutputChunk: (text: string) => heard.push(text),
      onError: () => heard.push("error"),
      onResult: () => heard.push("result"),
    };
    assert.deepEqual(await client.runStream("w", "latest", [], callbacks), answer);
    assert.equal(heard.join(), told);
  }
});

test("a run that is given up counts as cancelled, also when its record has come", async (t) => {
  const client = await serve(t, [`${RESULT}\n`, `${EVENT}\n`, EVENT]);
  const controller = new AbortController();
  // The abort comes from within the record's own callback, while events are still on their way;
  // 499 must win over the record.
  const callbacks = { onResult: () => controller.abort() };
  const { errCode } = await client.runStream("w", "latest", [], callbacks, controller);
  assert.equal(errCode, 499);
});

test("a run moves also while a long line is on its way", async (t) => {
  // The only piece has no line end, so readLines yields an empty batch for it.
  const client = await serve(t, [RESULT.slice(0, -9)]);
  const onMove = t.mock.fn();
  await client.runStream("w", "latest", [], { onMove });
  assert.equal(onMove.mock.callCount(), 1);
});

test("a board hears of new data, and of a stream that it can't read", async (t) => {
  const revision = (value: string) =>
    `id: 1\r\nevent: revision\r\ndata: {"sourceId":"tea",\r\ndata: "revision":"${value}"}\r\n\r\n`;
  // The heartbeat's data is no JSON and the event after it has no data; neither may reach a
  // callback or end the stream. The blank revision at the end is what makes the call reject.
  const client = await serve(t, [
    'event: snapshot\ndata: {"resolvedTarget":"1.0.0","revisions":[]}\n\n: still here\n\n',
    "event: heartbeat\ndata: now\n\nevent: revision\n\n",
    revision("2"),
    revision(" "),
  ]);
  const heard: unknown[] = [];
  const take = (value: unknown) => heard.push(value);
  await assert.rejects(
    client.streamKanbanDataSourceRevisions("w", "latest", { onSnapshot: take, onRevision: take }),
    /revision event is invalid/,
  );
  assert.deepEqual(heard, [
    { resolvedTarget: "1.0.0", revisions: [] },
    { sourceId: "tea", revision: "2" },
  ]);
});

test("a server is in doubt when nobody finds it, and when it breaks off a stream", async (t) => {
  const told = t.mock.fn();
  ServerConnection.onUnanswered = told;
  t.after(() => (ServerConnection.onUnanswered = undefined));
  const nowhere = createApiClient("http://127.0.0.1:1", "key");
  await assert.rejects(
    nowhere.streamKanbanDataSourceRevisions("w", "latest", {}),
    /Cannot connect/,
  );
  assert.equal(told.mock.callCount(), 1);

  // Breaks the connection off once a line is written, so that reading the body fails and readLines
  // calls the hook: the second time in this test.
  const server = createServer((_request, response) => {
    response.write(`${EVENT}\n`, () => response.destroy());
  });
  await new Promise<void>((resolve) => void server.listen(0, "127.0.0.1", resolve));
  t.after(() => void server.close());
  const port = (server.address() as AddressInfo).port;
  const { errCode } = await createApiClient(`http://127.0.0.1:${port}`).runStream(
    "w",
    "latest",
    [],
  );
  assert.deepEqual([errCode, told.mock.callCount()], [-1, 2]);

  // A caller's own abort says nothing about the server, so the count stays at 2.
  const signal = AbortSignal.abort();
  await nowhere.runStream("w", "latest", [], {}, { signal });
  assert.equal(told.mock.callCount(), 2);
});

test("a terminal is reached by a socket with the key in its address", () => {
  // The function works apart from its client because createLiveOperations binds the connection to
  // it.
  const { createTerminalWebSocketUrl: locate } = createApiClient("https://h", "a b");
  assert.equal(locate("w"), "wss://h/api/terminal?workflowName=w&token=a+b&locale=en");
  assert.throws(() => createApiClient().createTerminalWebSocketUrl("w"), /not configured/);
});
