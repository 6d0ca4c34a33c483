/*
 * Gives getAvatarFallbackText identities that take different ways to their initials: two words, a
 * blank name before an e-mail address, one word, an emoji, dots alone, and nobody.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { getAvatarFallbackText } from "./avatar-text.ts";

test("initials come from the first thing that is known of somebody", () => {
  for (const [identity, initials] of [
    [{ displayName: "Mira van Holm" }, "MV"],
    [{ displayName: " ", email: "mira.holm@harbour.example" }, "MH"],
    [{ email: "mira@harbour.example" }, "MI"],
    [{ userId: "🦆" }, "🦆"],
    [{ displayName: "..." }, ".."],
    [null, "OV"],
  ] as const) {
    assert.equal(getAvatarFallbackText(identity), initials);
  }
});
