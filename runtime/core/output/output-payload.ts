/*
 * Helpers with which programs build output payloads by hand. Items pass through one completing
 * step, whether they come with a new payload or are added to an existing one.
 */
import {
  createOutputItem,
  isWorkflowOutputItem,
  type WorkflowOutputItem,
  type WorkflowOutputItemChunk,
  type WorkflowOutputItemInput,
  type WorkflowOutputPayload,
} from "@orvanta/shared/output-items";

interface WorkflowOutputPayloadInput {
  items?: (WorkflowOutputItem | WorkflowOutputItemInput)[];
  errCode?: number;
  errMessage?: string;
  [field: string]: unknown;
}

export function createOutputPayload(input: WorkflowOutputPayloadInput = {}): WorkflowOutputPayload {
  // The standard fields are taken out first, so the rest, though spread last, can't overwrite
  // them.
  const { errCode = 0, errMessage = "", items = [], ...fields } = input;
  return { errCode, errMessage, items: items.map(completeOutputItem), ...fields };
}

/** A copy of the payload with one more item. */
export function addOutputItem<Payload extends WorkflowOutputPayload>(
  payload: Payload,
  item: WorkflowOutputItem | WorkflowOutputItemInput,
): Payload {
  return { ...payload, items: [...payload.items, completeOutputItem(item)] };
}

/** Returns the chunk as it is; programs call it for its type. */
export function createOutputItemChunk<Chunk extends WorkflowOutputItemChunk>(chunk: Chunk): Chunk {
  return chunk;
}

function completeOutputItem(
  item: WorkflowOutputItem | WorkflowOutputItemInput,
): WorkflowOutputItem {
  // A complete item is returned as the same object, not a copy.
  return isWorkflowOutputItem(item) ? item : createOutputItem(item);
}
