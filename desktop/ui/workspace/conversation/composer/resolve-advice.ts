import {
  i18n,
  readErrorMessage,
  translateOrvantaError,
  type MessageKey,
} from "@orvanta/shared/i18n";

/** What a failure of the project's own code says, and what to do about it. The first that fits holds. */
const GUIDANCE: [said: RegExp, advice: MessageKey][] = [
  [
    /getServerLLMCredentials.*is not a function|运行时版本不支持系统 AI 配置/i,
    "composerResolveOldRuntimeGuidance",
  ],
  [
    /Workflow project dependencies are not installed\.|^Missing:\s/im,
    "composerResolveDepsGuidance",
  ],
  [
    /\bUnauthorized\b|(HTTP|status)\s*401\b|登录态无效|未配置 Orvanta Server 登录信息|Orvanta Server login is not configured/i,
    "composerResolveAuthGuidance",
  ],
  [/A user account is required|用户账号.*required/i, "composerResolveUserAccountGuidance"],
  [
    /Unable to access the configured Sub2API AI service|Sub2API request (failed|timed out)/i,
    "composerResolveAiServiceGuidance",
  ],
];

/** Why a conversation can't be prepared, in the words of the failure, and what helps. */
export function formatConversationComposerResolveError(error: unknown): {
  details: string;
  guidance: string;
} {
  const fallback = i18n.t("cannotPrepareProjectParams");
  const details = translateOrvantaError(error, fallback).trim() || fallback;
  // What the user reads may be a translation of it.
  const untranslated = (error instanceof Error && readErrorMessage(error.cause)) || "";
  const known = GUIDANCE.find(([said]) => said.test(`${details}\n${untranslated}`));
  return { details, guidance: i18n.t(known?.[1] ?? "composerResolveFailedGuidance") };
}
