/*
 * Checks the address built for a release, including how the locale changes its path.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { buildOrvantaCoreReleaseDocsUrl, buildReleaseDocsUrl } from "./index.ts";

test("the notes of a release have an address where there is a documentation", () => {
  const host = "docs.example";
  // Trimming and dropping the V leave 1.4.0-beta.2, whose dots then become hyphens in the anchor.
  assert.equal(
    buildReleaseDocsUrl("desktop", " V1.4.0-beta.2 ", undefined, host),
    "https://docs.example/guides/releases/desktop#desktop-v1-4-0-beta-2",
  );
  assert.equal(
    buildReleaseDocsUrl("orvanta", "0.1.4", "en-GB", host),
    "https://docs.example/en/guides/releases/core#orvanta-v0-1-4",
  );
  assert.equal(buildOrvantaCoreReleaseDocsUrl("0.1.4"), undefined);
});
