import type { Endpoint } from "./endpoint.ts";
import { listLLMCredentials } from "./endpoints/llm-credentials.ts";
import { relayModelRequest } from "./endpoints/model-relay.ts";
import { changePersistentValue } from "./endpoints/persistent-values.ts";
import { createWorkflowFile, readWorkflowFile } from "./endpoints/workflow-files.ts";
import { anthropicMessages } from "./models/anthropic-messages.ts";
import { chatCompletions } from "./models/chat-completions.ts";
import { responses } from "./models/responses.ts";

/** What only the account may ask for, with its key. */
export const ACCOUNT_ROUTES: Record<string, Endpoint> = {
  "GET /api/auth/sub2api/llm-credentials": listLLMCredentials,
  "POST /api/workflows/:workflowName/files": createWorkflowFile,
  "GET /api/workflows/files/:fileId": readWorkflowFile,
  "POST /api/persistent-values": changePersistentValue,
};

/** What anybody may ask for, or what has a key of its own. */
export const OPEN_ROUTES: Record<string, Endpoint> = {
  "POST /relay/:credentialId/:endpoint": relayModelRequest,
  // The server also plays the vendors of models.
  "POST /openai/v1/chat/completions": chatCompletions,
  "POST /openai/v1/responses": responses,
  "POST /anthropic/v1/messages": anthropicMessages,
};
