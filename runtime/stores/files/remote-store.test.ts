/*
 * Runs the remote store against a started test server and against addresses where no upload can
 * succeed. The first test builds the store from environment variables, uploads a text and
 * downloads it again through the url of the returned reference. The others pin what failure looks
 * like: the message, a serialized error without the token, and no store at all when the address is
 * blank.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { sendHttpRequest } from "@orvanta/shared/http-request";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { startServer } from "@orvanta/testing/server";
import { createRemoteWorkflowFileStoreFromEnv, RemoteWorkflowFileStore } from "./remote-store.ts";

test("a run's files are kept on the server", async () => {
  await using server = await startServer();
  const store = createRemoteWorkflowFileStoreFromEnv({
    env: { ...server.env, WORKFLOW_FILE_SERVER_URL: `${server.url}/` },
    workflowName: "holiday / 2",
    conversationId: " c1 ",
  });
  // The blank conversationId counts as none, so the store's own applies, trimmed from " c1 " to
  // "c1".
  const reference = await store!.createFile({
    name: "sun & sea.txt",
    buffer: "Wish you were here",
    conversationId: " ",
  });
  const { name, mimeType, size, storage, workflowId, conversationId } = reference;
  assert.deepEqual(
    { name, mimeType, size, storage, workflowId, conversationId },
    {
      name: "sun & sea.txt",
      mimeType: "text/plain",
      size: 18,
      storage: "server",
      workflowId: "holiday / 2",
      conversationId: "c1",
    },
  );
  const headers = { authorization: `Bearer ${server.apiKey}` };
  const download = await sendHttpRequest(server.url + reference.url, { headers });
  assert.equal(await download.text(), "Wish you were here");
});

test("a file that can't be kept fails without telling the key", async () => {
  await using server = await startServer();
  // In order: the server answers and refuses the token, nothing can be reached, and a blank
  // address that is refused before a request is made.
  const cases: [serverUrl: string, message: RegExp][] = [
    [server.url, /^This needs the account's key\.$/],
    ["http://127.0.0.1:1", /^Workflow file creation could not connect to server storage at http/],
    [" ", /^Workflow file creation requires server file storage/],
  ];
  for (const [serverUrl, message] of cases) {
    const store = new RemoteWorkflowFileStore({ serverUrl, token: "secret", workflowName: "a" });
    const failure = await store.createFile({ name: "a", buffer: "" }).catch((error) => error);
    assert.match(failure.message, message);
    assert.equal(JSON.stringify(failure).includes("secret"), false);
  }
});

test("half a connection is none", (t) => {
  // The blank WORKFLOW_FILE_SERVER_URL still wins over ORVANTA_SERVER_URL, which leaves a key
  // without an address. The fresh folder keeps a sign-in saved on this machine from filling the
  // gap.
  const env = {
    ORVANTA_CLI_AUTH_DIR: createTemporaryFolder(t),
    WORKFLOW_FILE_SERVER_URL: " ",
    ORVANTA_SERVER_URL: "http://server.example",
    ORVANTA_SERVER_ADMIN_KEY: "k",
  };
  assert.equal(createRemoteWorkflowFileStoreFromEnv({ env, workflowName: "a" }), undefined);
});
