/*
 * Runs the file stores against real files on disk. The tests share one temporary folder: its
 * "store" subfolder serves as the root, and a file beside that root stands for what lookups must
 * not reach. Created files mostly land in the same root, so the size test compares listings from
 * before and after instead of expecting fixed names. The last group checks where a run's store
 * reads and creates, depending on the options it gets.
 */
import assert from "node:assert/strict";
import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { after, describe, test } from "node:test";

import { createTemporaryFolder } from "@orvanta/testing/folders";

import {
  createExecutorFileStore,
  createLocalWorkflowFileStore,
  createServerWorkflowFileStore,
  createWorkflowFileStore,
  DEFAULT_WORKFLOW_CREATED_FILE_LIMIT_BYTES,
  normalizeWorkflowFileReference,
} from "./index.ts";

/**
 * Each file has its part: store/wf_1/content is laid out like a managed file, store/notes.txt can
 * only be reached by path, and content lies just outside the root.
 */
const folder = createTemporaryFolder(
  { after },
  { "store/wf_1/content": "managed", "store/notes.txt": "notes", content: "secret" },
);
const rootDir = path.join(folder, "store");

describe("the local store", () => {
  test("reads managed files by id and others by path", async () => {
    const store = createLocalWorkflowFileStore({ rootDir });
    // The first two records have no path and don't ask for one, so their id leads to wf_1/content.
    // In the last one the path wins over the id, although its storage is "local".
    for (const [reference, content] of [
      [{ id: "wf_1" }, "managed"],
      [{ id: "wf_1", storage: "server" }, "managed"],
      [{ id: "notes.txt", storage: "path" }, "notes"],
      [{ id: "wf_1", storage: "local", path: "./notes.txt" }, "notes"],
    ] as const) {
      const file = await store.resolveFile(reference);
      assert.equal(String(await file.readBuffer()), content);
      // The references carry no size, so the store takes it from the disk. Comparing with the
      // string length works because the contents are plain ASCII.
      assert.equal(file.size, content.length);
    }
  });

  test("stays inside its root", async () => {
    const store = createLocalWorkflowFileStore({ rootDir });
    const missing = (name: string) => `Workflow file "${name}" does not exist.`;
    // Joined unchecked, ".." would lead to the existing content file beside the root.
    // "../store/wf_1" would even come back to a managed file, yet is refused because an id must be
    // one segment. A path outside the root gets the same message as a file that is absent, so the
    // answer doesn't tell the two apart.
    for (const [reference, message] of [
      [{ id: "..", storage: "local" }, missing("..")],
      [{ id: "../store/wf_1", storage: "local" }, missing("../store/wf_1")],
      [{ id: "a", path: "../content" }, missing("a")],
      [{ id: "a", storage: "path" }, missing("a")],
      [{ id: "wf_1", storage: "path" }, 'Workflow file "wf_1" is not a file.'],
      [
        { id: path.join(folder, "content"), storage: "path" },
        "Absolute workflow file paths are not enabled for this runtime.",
      ],
      [
        { id: "a", storage: "url", url: "https://a.b" },
        "URL workflow files cannot be read by the local file store.",
      ],
    ] as const) {
      await assert.rejects(store.resolveFile(reference), {
        type: "input_validation",
        message,
        metadata: { fileId: reference.id },
      });
    }
    // Reading by id needs a root, and without one the call rejects before it touches the disk.
    await assert.rejects(createLocalWorkflowFileStore().resolveFile({ id: "wf_1" }), {
      message: "Workflow file store root is not configured.",
    });
  });

  test("hands images to models, and nothing else", async () => {
    const store = createLocalWorkflowFileStore({ rootDir });
    // The type has to be given here, since the store doesn't guess it from the id or the bytes.
    const image = await store.resolveFile({ id: "wf_1", mimeType: "image/png" });
    assert.deepEqual(await image.toLLMImagePart(), {
      type: "image",
      image: `data:image/png;base64,${btoa("managed")}`,
      mediaType: "image/png",
    });
    // A resolved file must turn into the same JSON as its plain reference, with the keys in the
    // same order and nothing added by its methods.
    assert.equal(JSON.stringify(image), JSON.stringify(normalizeWorkflowFileReference(image)));
    // Name and id differ, which shows that the message uses the name and the metadata the id.
    const text = await store.resolveFile({ id: "wf_1", name: "A", mimeType: "text/plain" });
    await assert.rejects(text.toLLMImagePart(), {
      message: 'Workflow file "A" is not an image.',
      metadata: { fileId: "wf_1", mimeType: "text/plain" },
    });
  });
});

describe("files that a run creates", () => {
  const createStore = (maxBytes?: number) =>
    createServerWorkflowFileStore({ rootDir, workflowName: "demo", conversationId: "c", maxBytes });

  test("are kept with their reference, and can be read again", async () => {
    const store = createStore();
    // On a little-endian machine 0x6968 lies in memory as 68 69, which reads "hi". One element
    // must thus give a size of 2, not 1.
    const reference = await store.createFile({
      name: " ../up/data.json",
      mimeType: "Application/Octet-Stream; q=1",
      buffer: new Uint16Array([0x6968]),
    });
    // Both values differ from run to run, so they are taken from the result; the id is checked by
    // its pattern.
    const { id, createdAt } = reference;
    assert.match(id, /^wf_[0-9a-f]{32}$/);
    assert.deepEqual(reference, {
      id,
      name: "data.json",
      mimeType: "application/json",
      size: 2,
      kind: "file",
      storage: "server",
      workflowId: "demo",
      conversationId: "c",
      createdAt,
      url: `/api/workflows/files/${id}`,
    });
    assert.equal(String(await (await store.resolveFile(reference)).readBuffer()), "hi");
    const metadata = await readFile(path.join(rootDir, id, "metadata.json"), "utf8");
    assert.equal(metadata, `${JSON.stringify(reference, null, 2)}\n`);
  });

  test("may be as large as the limit, and no larger", async () => {
    await createStore(3).createFile({ name: "a", buffer: "abc" });
    // Listed after the accepted file, so that the rejected ones below can be shown to leave
    // nothing behind.
    const files = await readdir(rootDir);
    for (const [maxBytes, size, limit] of [
      [3, 4, "3B"],
      [2048, 2049, "2KB"],
      [undefined, DEFAULT_WORKFLOW_CREATED_FILE_LIMIT_BYTES + 1, "50MB"],
    ] as const) {
      // Only the length matters here. A bare ArrayBuffer also takes the branch of toBuffer for
      // content that is neither a string nor a view.
      const buffer = new ArrayBuffer(size);
      await assert.rejects(createStore(maxBytes).createFile({ name: "a", buffer }), {
        type: "input_validation",
        message: `Workflow file "a" exceeds ${limit} limit.`,
      });
    }
    assert.deepEqual(await readdir(rootDir), files);
  });
});

describe("the store of a run", () => {
  const run = { env: {}, workflowName: "demo" };

  test("is the caller's own when that can create files", () => {
    // Even without a creator this store has a createFile method, which only throws when called.
    // That is enough for it to be returned as it is, and the directory is ignored.
    const fileStore = createWorkflowFileStore();
    const store = createExecutorFileStore({ ...run, fileStore, fileCreateStoreDir: rootDir });
    assert.equal(store, fileStore);
  });

  test("reads from one directory and creates in another", async () => {
    // This folder doesn't exist yet; creating the first file makes it, so the listing holds that
    // one id.
    const fileCreateStoreDir = path.join(folder, "created");
    const store = createExecutorFileStore({ ...run, fileStoreDir: rootDir, fileCreateStoreDir });
    const reference = await store.createFile({ name: "a.txt", buffer: "a" });
    assert.deepEqual(await readdir(fileCreateStoreDir), [reference.id]);
    // "managed" has 7 bytes.
    assert.equal((await store.resolveFile({ id: "wf_1" })).size, 7);
    // The new file lies in the other directory, and its id is looked up under the reading root
    // alone.
    await assert.rejects(store.resolveFile(reference), { message: /does not exist/ });
  });

  test("says what is missing when there is no place for new files", async () => {
    // Building the store succeeds; the error comes only once a file is to be created.
    const store = createExecutorFileStore({ ...run, env: { HOME: folder } });
    await assert.rejects(store.createFile({ name: "a.txt", buffer: "a" }), {
      type: "workflow_execution",
      message: /^Workflow file creation requires server file storage\./,
    });
  });
});
