/*
 * Checks the base64 decoder and the source hash through the public index. The decoder must accept
 * only what encodes back to the same text. The hash must match a digest built here by hand, so a
 * change to its byte layout fails even if the function still agrees with itself.
 */
import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { test } from "node:test";
import {
  decodeWorkflowSourceFileContent,
  hashWorkflowSourceFiles,
  type WorkflowSourceFile,
} from "./index.ts";

/**
 * The cast lets a test pass an encoding that the type forbids. An explicit undefined also becomes
 * "base64", so this helper can't reach the plain-text branch.
 */
const decode = (content: string, encoding: string | undefined = "base64") =>
  decodeWorkflowSourceFileContent({ path: "a.png", content, encoding } as WorkflowSourceFile);

test("base64 is decoded only when it is exactly what an encoder writes", () => {
  for (const content of ["QQ", "QQ=", "QQ=="]) assert.deepEqual(decode(content), Buffer.from("A"));
  assert.equal(decode("").length, 0);
  assert.deepEqual(decode("+/+/"), Buffer.from([0xfb, 0xff, 0xbf]));
  // Node.js decodes "QR==" to "A" too, dropping the spare bits, but "A" encodes to "QQ". Likewise
  // "-_-_" yields the bytes of "+/+/", so only the comparison of texts rejects it.
  for (const content of ["QR==", "Q", "QQ==\n", "QQ===", "-_-_", "Q=Q=", "Q Q="]) {
    assert.throws(() => decode(content), {
      message: 'Invalid base64 content for workflow file "a.png".',
    });
  }
  assert.throws(() => decode("QQ", "utf8"), {
    message: 'Unsupported encoding for workflow file "a.png".',
  });
});

test("the source hash covers paths and contents in code-unit order", () => {
  // By locale "a" would come before "B".
  const files: WorkflowSourceFile[] = [
    { path: "./a.ts", content: "é" },
    { path: "B.png", content: "AAE=", encoding: "base64" },
  ];
  // "./a.ts" is hashed as "a.ts", and "AAE=" as its bytes 0 and 1, not as base64 text. A zero byte
  // follows each path and each content.
  const expected = createHash("sha256")
    .update(Buffer.from("B.png\0\0\x01\0a.ts\0é\0", "utf8"))
    .digest("hex");
  assert.equal(hashWorkflowSourceFiles(files), expected);
  assert.equal(hashWorkflowSourceFiles(files.toReversed()), expected);
});
