/*
 * Checks how loosely written input becomes file references: single records, text that may be JSON
 * or a path, and the arguments of a composer. Most cases are rows of input and expected result.
 */
import assert from "node:assert/strict";
import { test } from "node:test";

import {
  createPathWorkflowFileReference,
  normalizeWorkflowFileReference,
  parseConversationDefaultInputArgs,
  parseWorkflowFileReferences,
} from "./index.ts";

/**
 * Fixed, because a reference without a date gets the current time and couldn't be compared.
 */
const createdAt = "2030-01-01T00:00:00.000Z";

test("a reference is completed, and what it doesn't know is dropped", () => {
  const given = { id: " a ", createdAt };
  const normal = {
    id: "a",
    name: "a",
    mimeType: "application/octet-stream",
    size: 0,
    kind: "file",
    storage: "path",
    createdAt,
  };
  // In the first row -1 is raised to 0, unknown kinds and storages fall back, and the blank path
  // vanishes. In the last, a url without a storage makes the storage "url".
  for (const [fields, expected] of [
    [{ size: -1, kind: "film", storage: "moon", extra: 1, path: " " }, {}],
    [
      { size: 12.6, mimeType: "image/png" },
      { size: 13, mimeType: "image/png", kind: "image" },
    ],
    [
      { url: "https://a.b/c", conversationId: " c " },
      { url: "https://a.b/c", conversationId: "c", storage: "url" },
    ],
  ]) {
    assert.deepEqual(normalizeWorkflowFileReference({ ...given, ...fields }), {
      ...normal,
      ...expected,
    });
  }
});

test("arguments name files by path, by reference or by a list of references", () => {
  const parse = (value: unknown) =>
    parseWorkflowFileReferences(value).map(({ id, storage, kind }) => `${storage} ${kind} ${id}`);
  // "[draft" begins like JSON but doesn't parse, so it is taken as a path.
  for (const [value, expected] of [
    [undefined, []],
    [" ", []],
    ["[]", []],
    [" photos/Me.PNG ", ["path image photos/Me.PNG"]],
    ["[draft", ["path file [draft"]],
    ['{"id": " a "}', ["path file a"]],
    ['[{"id": "a", "storage": "local"}, {"id": "b"}]', ["local file a", "path file b"]],
    [{ id: "a" }, ["path file a"]],
    ['[{"id": "a", "storage": "local"}, "b.PNG"]', ["local file a", "path image b.PNG"]],
  ] as const) {
    assert.deepEqual(parse(value), expected);
  }
  // One bad entry rejects the whole list, even after a valid one.
  assert.throws(() => parse([{ id: "a" }, 1]), {
    type: "input_validation",
    message: "Workflow file reference must be an object with a non-empty id.",
  });
  assert.equal(createPathWorkflowFileReference("photos/Me.PNG").name, "Me.PNG");
});

test("a conversation's message arrives with its attachments", () => {
  // The last message wins. Its spaces keep " --files " from matching the flag, and the final
  // "--files" has nothing after it.
  const { message, images, files } = parseConversationDefaultInputArgs([
    ...["--message", "first", "--images", "a.png", "--message", " --files "],
    ...["--images", '[{"id":"b"},{"id":"c"}]', "--files"],
  ]);
  assert.equal(message, "--files");
  assert.deepEqual(
    images.map(({ id }) => id),
    ["a.png", "b", "c"],
  );
  assert.deepEqual(files, []);
});
