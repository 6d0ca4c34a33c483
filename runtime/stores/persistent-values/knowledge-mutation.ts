/*
 * Translates a workflow's knowledge mutation into the server's words: the type loses its prefix,
 * and an edit names its document `documentId` instead of `id`. A type that the map lacks is
 * refused with an error.
 */
import { isRecord } from "@orvanta/shared/json";
import { WorkflowError } from "../../base/errors/index.ts";
import type { WorkflowKVMutation } from "../key-values/types.ts";
import type { RemoteKnowledgeMutation } from "./types.ts";

const REMOTE_TYPES = new Map([
  ["knowledge-document.create", "create"],
  ["knowledge-document.edit", "edit"],
  ["knowledge-document.delete", "delete"],
]);

/** Nothing of the input is checked here: the server does that, with the document at hand. */
export function createRemotePersistentValueKnowledgeMutation({
  type: mutationType,
  input,
}: WorkflowKVMutation): RemoteKnowledgeMutation {
  const type = REMOTE_TYPES.get(mutationType);
  if (!type) {
    throw new WorkflowError({
      type: "input_validation",
      message: `Remote Workflow PersistentValue does not support namespace mutation "${mutationType}".`,
      metadata: { mutationType },
    });
  }
  // Destructuring null or undefined would throw, so an edit whose input is no record goes on as it
  // came, like a create or delete.
  if (type !== "edit" || !isRecord(input)) return { type, input } as RemoteKnowledgeMutation;
  const { id: documentId, title, markdown } = input;
  return { type, input: { documentId, title, markdown } } as RemoteKnowledgeMutation;
}
