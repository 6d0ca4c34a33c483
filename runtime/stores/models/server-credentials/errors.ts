import type { MessageKey, MessageValues } from "@orvanta/shared/i18n";
import { WorkflowError } from "../../../base/errors/index.ts";

/** An error with an English message, which readers show in their own language by its descriptor. */
export function createCredentialError(
  type: "input_validation" | "provider_call",
  message: string,
  key: MessageKey,
  details: { values?: MessageValues; metadata?: Record<string, unknown> } = {},
): WorkflowError {
  const { values, metadata } = details;
  const orvantaI18n = { namespace: "common", key, ...(values && { values }) };
  return new WorkflowError({ type, message, metadata: { orvantaI18n, ...metadata } });
}
