/*
 * Checks that the words of a failure are kept as details and lead to the fitting advice, also when
 * only the cause holds the telling words or when the error has none.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { i18n, initI18n, type MessageKey } from "@orvanta/shared/i18n";
import { formatConversationComposerResolveError } from "./resolve-advice.ts";

initI18n({ preference: "en" });

test("a conversation that can't be prepared says what helps", () => {
  // The order of the patterns matters: "Status 401" with a line "Missing:" fits two, and the one
  // for dependencies comes first. 4012 shows that 401 must stand as a whole number.
  const cases: [said: string, advice: MessageKey][] = [
    ["x.getServerLLMCredentials is not a function", "composerResolveOldRuntimeGuidance"],
    ["Status 401\nMissing: orvanta", "composerResolveDepsGuidance"],
    ["HTTP 401: no", "composerResolveAuthGuidance"],
    ["HTTP 4012: no", "composerResolveFailedGuidance"],
    ["A user account is required", "composerResolveUserAccountGuidance"],
    ["Sub2API request timed out", "composerResolveAiServiceGuidance"],
  ];
  for (const [said, advice] of cases) {
    const { details, guidance } = formatConversationComposerResolveError(new Error(said));
    assert.deepEqual([details, guidance], [said, i18n.t(advice)]);
  }
  const cause = { message: "Workflow project dependencies are not installed." };
  const translated = formatConversationComposerResolveError(new Error("依赖未安装。", { cause }));
  assert.equal(translated.guidance, i18n.t("composerResolveDepsGuidance"));
  const { details } = formatConversationComposerResolveError(new Error(""));
  assert.equal(details, i18n.t("cannotPrepareProjectParams"));
});
