/** What is saved of conversations; the page goes on with its own copy, in which runs are running. */
import {
  keepValid,
  normalizeConversationComposerParamValues,
  normalizeConversationToolPermissionPolicies,
} from "@orvanta/shared/conversations";
import { sanitizeStoredConversationMessage } from "@orvanta/shared/live-runs";
import { normalizeConversationQueuedInput } from "./normalize.ts";
import type { ConversationSession } from "./types.ts";

export function sanitizeStoredConversationSession(
  session: ConversationSession,
): ConversationSession {
  return {
    ...session,
    // A restored marker would lock the composer with no run to cancel.
    activeRequestId: undefined,
    activeRunId: undefined,
    composerParamValues: normalizeConversationComposerParamValues(session.composerParamValues),
    toolPermissionPolicies: normalizeConversationToolPermissionPolicies(
      session.toolPermissionPolicies,
    ),
    messages: session.messages.map(sanitizeStoredConversationMessage),
    queuedInputs:
      session.queuedInputs && keepValid(session.queuedInputs, normalizeConversationQueuedInput),
    queuedInputReady: false,
  };
}
