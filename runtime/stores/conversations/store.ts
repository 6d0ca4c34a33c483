import { randomUUID } from "node:crypto";

import { definedFields, isRecord, readTrimmedString } from "@orvanta/shared/json";
import type { JsonValue } from "@orvanta/shared/json";

import { WorkflowError } from "../../base/errors/index.ts";
import { formatStoredJson } from "../key-values/index.ts";
import type { WorkflowKVContext } from "../key-values/types.ts";
import {
  createInitialConversationState,
  isWorkflowConversationRole,
  isWorkflowConversationState,
} from "./state.ts";
import type {
  WorkflowConversationContext,
  WorkflowConversationMessage,
  WorkflowConversationState,
  WorkflowConversationTitleChange,
} from "./types.ts";

const CONVERSATION_STATE_KEY = "conversation.state";

type NewMessage = Pick<WorkflowConversationMessage, "role" | "content" | "metadata">;

export interface WorkflowConversationStoreOptions {
  workflowName: string;
  conversationId: string;
  /** By its id a run that starts anew, after an answer, recognises what it has appended before. */
  runId?: string;
  kv: WorkflowKVContext;
  onTitleChange?: (change: WorkflowConversationTitleChange) => void | Promise<void>;
}

export type WorkflowConversationStore = Pick<
  WorkflowConversationContext,
  "setValue" | "setTitle" | "appendMessage"
> & { readState(): Promise<WorkflowConversationState> };

/** Keeps the state of one conversation as a single value, which each change rewrites. */
export function createWorkflowConversationStore({
  workflowName,
  conversationId,
  runId,
  kv: { conversation: namespace },
  onTitleChange,
}: WorkflowConversationStoreOptions): WorkflowConversationStore {
  let lastChange: Promise<unknown> = Promise.resolve();

  const readStoredState = (stored: JsonValue | undefined): WorkflowConversationState =>
    isWorkflowConversationState(stored)
      ? stored
      : createInitialConversationState(conversationId, workflowName);

  /** Changes queue here as well, because not every store can update a value in one step. */
  function change(
    edit: (state: WorkflowConversationState) => WorkflowConversationState,
  ): Promise<WorkflowConversationState> {
    const written = lastChange.then(() =>
      namespace.updateValue(CONVERSATION_STATE_KEY, (stored) => edit(readStoredState(stored))),
    );
    lastChange = written.catch(() => {});
    return written.then(withoutLaterMessages);
  }

  const readWholeState = async () =>
    readStoredState(await namespace.getValue(CONVERSATION_STATE_KEY));

  /** What earlier attempts of this run have appended, and this one has not come to yet. */
  let laterMessages: Promise<WorkflowConversationMessage[]> | undefined;

  const readLaterMessages = () =>
    (laterMessages ??= readWholeState().then(({ messages }) =>
      messages.filter((message) => runId !== undefined && message.runId === runId),
    ));

  /** Models refuse a conversation that ends with their own words. */
  async function withoutLaterMessages(
    state: WorkflowConversationState,
  ): Promise<WorkflowConversationState> {
    const later = new Set((await readLaterMessages()).map(({ id }) => id));
    return { ...state, messages: state.messages.filter(({ id }) => !later.has(id)) };
  }

  const readState = async () => withoutLaterMessages(await readWholeState());

  /** With its first new message, an attempt has left the way of the earlier ones. */
  async function isAppendedAgain({ role, content }: NewMessage): Promise<boolean> {
    const later = await readLaterMessages();
    const index = later.findIndex((one) => one.role === role && one.content === content);
    if (index < 0) later.length = 0;
    else later.splice(index, 1);
    return index >= 0;
  }

  return {
    readState,

    async setValue(key, value) {
      const name = normalizeStateKey(key);
      return change((state) => ({
        ...state,
        updatedAt: new Date().toISOString(),
        values: { ...state.values, [name]: value as JsonValue },
      }));
    },

    async setTitle(text) {
      const title = normalizeOptionalTitle(text);
      const state = await change(({ title: _replaced, ...others }) => ({
        ...others,
        updatedAt: new Date().toISOString(),
        ...(title && { title }),
      }));
      await onTitleChange?.({ conversationId, title, updatedAt: state.updatedAt });
      return state;
    },

    async appendMessage({ role, content, metadata }) {
      assertStorableMessage({ role, content, metadata });
      if (await isAppendedAgain({ role, content })) return readState();
      const id = randomUUID();
      return change((state) => {
        const createdAt = new Date().toISOString();
        const message = { id, role, content, createdAt, ...definedFields({ metadata, runId }) };
        return { ...state, updatedAt: createdAt, messages: [...state.messages, message] };
      });
    },
  };
}

function normalizeStateKey(key: unknown): string {
  const name = readTrimmedString(key);
  if (name) return name;
  throw createInvalidInputError("Conversation state key must be a non-empty string.");
}

function normalizeOptionalTitle(title: string | undefined): string | undefined {
  return title?.trim().replace(/\s+/g, " ") || undefined;
}

/** One message that reads back as invalid would make the whole conversation count as empty. */
function assertStorableMessage({ role, content, metadata }: NewMessage): void {
  if (!isWorkflowConversationRole(role)) {
    throw createInvalidInputError(
      `Conversation message role must be user, assistant, system or tool, not ${String(role)}.`,
    );
  }
  if (typeof content !== "string") {
    throw createInvalidInputError("Conversation message content must be a string.");
  }
  if (metadata !== undefined && !isRecordAsJson(metadata)) {
    throw createInvalidInputError("Conversation message metadata must be a record of JSON values.");
  }
}

function isRecordAsJson(value: unknown): boolean {
  try {
    return isRecord(JSON.parse(formatStoredJson(value)!));
  } catch {
    // It has no JSON form, or contains itself.
    return false;
  }
}

function createInvalidInputError(message: string): WorkflowError {
  return new WorkflowError({ type: "input_validation", message });
}
