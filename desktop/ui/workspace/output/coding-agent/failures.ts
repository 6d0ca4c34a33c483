/*
 * Builds the presentations for requests that are repeated, responses that are recovered, and
 * errors that end a request. Both builders take their text from readErrorDetail, but a retry
 * without a reason has no section, while an error shows a general text instead.
 */
import { readNumber } from "@orvanta/shared/json";
import { CircleAlert, RefreshCw } from "lucide-react";
import {
  openCodeAction,
  openCodeText,
  presentation,
  readString,
  valueSection,
  type ActivityStatus,
  type OpenCodeOutputPresentation,
} from "../presentation/index.ts";
import { readErrorDetail } from "./error-text.ts";

export function createRetryPresentation(
  action: "retryRequest" | "recoverResponse",
  content: Record<string, unknown>,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  const title = openCodeAction(action, status, { suffix: formatAttempt(content) });
  // An own error field decides even if it holds undefined; the message is read just when the field
  // is absent.
  const reason = Object.hasOwn(content, "error")
    ? readErrorDetail(content["error"])
    : readString(content["message"]);
  const tone = status === "failed" ? "error" : undefined;
  const sections = reason ? [valueSection(openCodeText("labels.reason"), reason, tone)] : [];
  return presentation(RefreshCw, "retry", status, title, sections, sections.length > 0);
}

/**
 * Attempt 2 with a maximum of 5 gives "(2/5)" in the title, attempt 1 alone "(attempt 1)". A
 * maximum without an attempt gives nothing.
 */
function formatAttempt(content: Record<string, unknown>): string {
  const attempt = readNumber(content["attempt"]);
  const maxAttempts = readNumber(content["maxAttempts"]);
  if (attempt === undefined) return "";
  return maxAttempts === undefined
    ? openCodeText("retryAttempt", { attempt })
    : openCodeText("retryAttemptProgress", { attempt, maxAttempts });
}

/**
 * Takes no status: the presentation is marked as failed even when the item itself carries another
 * status or none.
 */
export function createErrorPresentation({
  error,
}: Record<string, unknown>): OpenCodeOutputPresentation {
  const text = readErrorDetail(error) ?? openCodeText("unknownError");
  const section = valueSection(openCodeText("labels.error"), text, "error");
  const title = openCodeText("requestFailed");
  return presentation(CircleAlert, "error", "failed", title, [section], true);
}
