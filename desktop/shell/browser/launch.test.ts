/*
 * Checks which advice `explainEarlyEnd` gives, using an empty file in place of a real snap.
 */
import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import path from "node:path";
import { after, test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { explainEarlyEnd } from "./launch.ts";

test("a snap that can't write where the user's data lie is told from a missing display", () => {
  // The name matters, as a snap is known by the last part of its resolved path. The file must
  // exist, too: "/gone/chromium" shows that a missing program gets the general advice instead of
  // an error from resolving it.
  const snap = path.join(createTemporaryFolder({ after }), "snap");
  writeFileSync(snap, "");
  const cases = [
    [snap, "/home/ada/.config/orvanta/browser", /is a snap/],
    [snap, "/home/ada/orvanta/browser", /Is there a display/],
    [process.execPath, "/home/ada/.config/orvanta/browser", /Is there a display/],
    ["/gone/chromium", "/home/ada/.config/orvanta/browser", /Is there a display/],
  ] as const;
  for (const [program, profileDirectory, advice] of cases) {
    assert.match(explainEarlyEnd({ program, profileDirectory }), advice);
  }
});
