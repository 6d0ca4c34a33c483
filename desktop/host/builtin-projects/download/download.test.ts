/*
 * Checks downloading from the response to the finished file, without a network. Responses built in
 * memory go through the file download and the index reader, and each broken one must fail with its
 * own message. The stall timer of an active download is tested by itself on a mocked clock.
 */
import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { readBuiltinProjectIndexResponse } from "../feed.ts";
import type { BuiltinProjectState } from "../types.ts";
import { ActiveBuiltinProjectDownload } from "./active-download.ts";
import { BuiltinProjectDownloadController } from "./controller.ts";
import { downloadBuiltinResourceToFile } from "./to-file.ts";

/**
 * In capitals on purpose or not, the digest makes the successful cases depend on the download
 * accepting upper-case hex.
 */
const sha256 = createHash("sha256").update("12345").digest("hex").toUpperCase();

test("only what was promised stays on the disk", async () => {
  // A case without a third element must succeed. In the gzip case the declared 3 differs from the
  // size of 5 and is still accepted, since that length counts encoded bytes. "54321" has the right
  // size, so only the hash can refuse it.
  const cases: [body: string | null, headers: Record<string, string>, failure?: string][] = [
    ["12345", {}],
    ["12345", { "content-length": "3", "content-encoding": "gzip" }],
    [null, {}, "Built-in resource download has no response body."],
    [
      "12345",
      { "content-length": "x" },
      "Built-in resource response has an invalid Content-Length.",
    ],
    [
      "12345",
      { "content-length": "4" },
      "Built-in resource Content-Length does not match its manifest.",
    ],
    ["123456", {}, "Built-in resource size exceeds its manifest."],
    ["1234", {}, "Built-in resource size does not match its manifest."],
    ["54321", {}, "Built-in resource SHA-256 verification failed."],
  ];
  for (const [body, headers, message] of cases) {
    await withTemporaryFolder(async (folder) => {
      const download = downloadBuiltinResourceToFile(
        new Response(body, { headers }),
        path.join(folder, "project.tgz"),
        { size: 5, sha256 },
        () => {},
        new BuiltinProjectDownloadController(),
      );
      if (message) {
        await assert.rejects(download, { message });
        // The folder must be empty, so a partly written file under another name would fail the
        // test too.
        assert.deepEqual(await readdir(folder), []);
      } else {
        await download;
        assert.equal(await readFile(path.join(folder, "project.tgz"), "utf8"), body);
      }
    });
  }
});

test("a download fails when nothing more comes, but not while the user holds it up", (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  using download = new ActiveBuiltinProjectDownload(2, (state) => state as BuiltinProjectState);
  const { controller } = download;
  const wait = (seconds: number) => t.mock.timers.tick(seconds * 1000);
  // The limit is 60 seconds. The chunk after 59 starts the count again, and so does `resume`.
  // During the pause the timer runs out after one more second but cancels nothing. After `resume`,
  // 59 seconds pass without harm and the 60th cancels.
  wait(59);
  download.noteReceived(1);
  wait(59);
  download.pause();
  wait(600);
  download.resume();
  wait(59);
  controller.throwIfCancelled();
  wait(1);
  assert.throws(() => controller.throwIfCancelled(), /brought nothing/);
});

test("an index is read to its limit, and to the length that it declares", async () => {
  const limit = 1024 ** 2;
  const read = (body: string, length?: number) =>
    readBuiltinProjectIndexResponse(
      new Response(body, {
        headers: length === undefined ? {} : { "content-length": `${length}` },
      }),
    );
  // The two quotes count as well: 1,048,574 letters and 2 quotes make exactly the limit of
  // 1,048,576 bytes.
  assert.equal(await read(`"${"x".repeat(limit - 2)}"`), "x".repeat(limit - 2));
  const tooLarge = { message: "Built-in project index exceeds the maximum allowed size." };
  await assert.rejects(read("x".repeat(limit + 1)), tooLarge);
  // The body is a single byte, so the declared length alone is enough for a refusal.
  await assert.rejects(read("x", limit + 1), tooLarge);
  await assert.rejects(read("{}", 3), {
    message: "Built-in project index Content-Length does not match its response body.",
  });
  // Only the beginning is compared, because the rest is the JSON parser's own wording.
  await assert.rejects(read("{"), /^Error: Built-in project index is not valid JSON: /);
});
